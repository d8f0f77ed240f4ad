// A meeting's details against the practice server, as its host changes them.
#include "providers/meetings/meeting_details_provider.h"

#include <libsoup/soup.h>

#include "data/repositories/meeting_repository.h"
#include "providers/signed_in.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

// Goes through the edits a host can make on one meeting. After each one the notifier's state is
// read straight away, without loading the details again.
TEST(MeetingDetails, ShowEveryChangeAtOnceAndKeepWhatIsKnownWhenOneFails) {
  PracticeServer server;
  Device anna(server.api());
  anna.signIn("anna");
  const auto access =
      meetingRepositoryProvider.replace([&] { return std::make_shared<MeetingRepository>(anna.client); });
  const auto details = meetingDetailsNotifierProvider("design-review");
  ASSERT_TRUE(waitFor([&] { return details->state().meeting.has_value(); }));
  // Reads the state anew on each call, so it shows the latest change. It needs a loaded meeting,
  // which the wait above makes sure of.
  const auto meeting = [&]() -> const MeetingModel& { return *details->state().meeting; };

  EXPECT_TRUE(await(details->updateMeeting({.title = "Second review"})));
  EXPECT_EQ(meeting().title, "Second review");
  // An empty optional leaves its right as it is; just the video right is given a value here.
  details->applyMediaPolicy(std::nullopt, false, std::nullopt);
  EXPECT_FALSE(meeting().participantVideoOn);
  EXPECT_TRUE(meeting().participantAudioOn && meeting().participantScreenShareOn);

  const auto invited = details->state().participants;
  ASSERT_FALSE(invited.empty());
  EXPECT_TRUE(await(details->removeParticipant(invited.back().id)));
  EXPECT_EQ(details->state().participants.size(), invited.size() - 1);

  // The failure is used up by one call: the first start is refused, the second goes through.
  server.act("rest/fail", {{"call", "POST /meetings/{m}/start"}});
  EXPECT_FALSE(await(details->startMeeting()));
  // The refused start must not have emptied or reset the meeting that was already loaded.
  EXPECT_EQ(meeting().title, "Second review");
  EXPECT_TRUE(await(details->startMeeting()));
  EXPECT_TRUE(details->state().isStarted());
  EXPECT_TRUE(await(details->deleteMeeting()));
}

class MeetingOptions : public SignedIn {};

TEST_F(MeetingOptions, CanBeChangedOnASmallerPlanWhichCostsNoPlaces) {
  const auto details = meetingDetailsNotifierProvider("design-review");
  // The meeting has 100 places, more than the 20 that the plan now allows. Changing a right must
  // neither be refused for that nor lower the number.
  server.act("limit", {{"metricKey", "meeting.participants.max"}, {"limit", 20}});
  EXPECT_TRUE(await(details->changeOption(&MeetingModel::participantVideoOn, false)));
  EXPECT_FALSE(details->state().meeting->participantVideoOn);
  EXPECT_EQ(details->state().meeting->maxParticipants, 100);
}

TEST_F(MeetingOptions, AreAllKeptWhenOneChangesSeveralInAHurry) {
  const auto details = meetingDetailsNotifierProvider("design-review");
  // Pointers to members let the same loops change and check the three rights.
  bool MeetingModel::* const rights[] = {&MeetingModel::participantAudioOn, &MeetingModel::participantVideoOn,
                                         &MeetingModel::participantScreenShareOn};
  std::vector<Future<Result<>>> changes;
  // The three changes are under way together before the first is awaited. If one wrote back the
  // whole meeting as it was when it began, it would turn another right on again.
  for (const auto right : rights) changes.push_back(start(details->changeOption(right, false)));
  for (auto& change : changes) EXPECT_TRUE(await(std::move(change)));
  for (const auto right : rights) EXPECT_FALSE((*details->state().meeting).*right);
}

/// A service that keeps its first answer about who is invited back.
struct Hesitant {
  Hesitant() {
    soup_server_add_handler(server, nullptr, answer, this, nullptr);
    // Port 0 lets the system choose a free port, which address() reads back.
    soup_server_listen_local(server, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  }
  ~Hesitant() { g_object_unref(server); }
  std::string address() const {
    GSList* addresses = soup_server_get_uris(server);
    const int port = g_uri_get_port(static_cast<GUri*>(addresses->data));
    // The caller owns both the list and its addresses, so they are freed together once the port
    // has been read.
    g_slist_free_full(addresses, reinterpret_cast<GDestroyNotify>(g_uri_unref));
    return "http://127.0.0.1:" + std::to_string(port);
  }
  static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer data) {
    auto* self = static_cast<Hesitant*>(data);
    // The text is put together when the request comes in. An answer that is held back therefore
    // still names participant 7, even if invited has become false since.
    const std::string reply = toJsonText(
        ValueMap{{"meeting", MeetingModel{.meetingUuid = "plan", .title = "Plan"}.toJson()},
                 {"participants", self->invited ? ValueList{ParticipantResponse{.id = 7}.toJson()} : ValueList()}});
    soup_server_message_set_status(message, 200, nullptr);
    // The reply is a local string, so libsoup has to copy it before this function returns.
    soup_server_message_set_response(message, "application/json", SOUP_MEMORY_COPY, reply.data(), reply.size());
    // Whatever has been held once is not held again: with late set, later requests for the
    // participants are answered at once.
    if (self->late || !g_str_has_suffix(path, "/participants")) return;
    // A paused message keeps its finished response until somebody unpauses it.
    soup_server_message_pause(message);
    self->late = message;
  }

  SoupServer* const server = soup_server_new(nullptr, nullptr);
  SoupServerMessage* late = nullptr;
  bool invited = true;
};

// Two loads overlap and the older answer comes last. It must not bring back the participant whom
// the newer one no longer has.
TEST(MeetingDetails, AreNotUndoneByALateAnswer) {
  Hesitant service;
  Device anna(service.address());
  const auto access =
      meetingRepositoryProvider.replace([&] { return std::make_shared<MeetingRepository>(anna.client); });
  const auto details = meetingDetailsNotifierProvider("plan");
  // The first load is now waiting for its participants, so the next one is sure to overtake it.
  ASSERT_TRUE(waitFor([&] { return service.late != nullptr; }));
  service.invited = false;
  EXPECT_TRUE(await(details->load()));
  soup_server_message_unpause(service.late);
  // An answer that is ignored leaves nothing to wait for, so the test gives it time to arrive.
  // Without this the check would run before the late answer was read.
  letPass(std::chrono::milliseconds(300));
  EXPECT_TRUE(details->state().participants.empty());
}

}  // namespace
}  // namespace app
