// A meeting's details against the practice server, as its host changes them.
#include "providers/meetings/meeting_details_provider.h"

#include "data/repositories/meeting_repository.h"
#include "providers/signed_in.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

TEST(MeetingDetails, ShowEveryChangeAtOnceAndKeepWhatIsKnownWhenOneFails) {
  PracticeServer server;
  Device anna(server.api());
  anna.signIn("anna");
  const auto access =
      meetingRepositoryProvider.replace([&] { return std::make_shared<MeetingRepository>(anna.client); });
  const auto details = meetingDetailsNotifierProvider("design-review");
  ASSERT_TRUE(waitFor([&] { return details->state().meeting.has_value(); }));
  const auto meeting = [&]() -> const MeetingModel& { return *details->state().meeting; };

  EXPECT_TRUE(await(details->updateMeeting({.title = "Second review"})));
  EXPECT_EQ(meeting().title, "Second review");
  details->applyMediaPolicy(std::nullopt, false, std::nullopt);
  EXPECT_FALSE(meeting().participantVideoOn);
  EXPECT_TRUE(meeting().participantAudioOn && meeting().participantScreenShareOn);

  const auto invited = details->state().participants;
  ASSERT_FALSE(invited.empty());
  EXPECT_TRUE(await(details->removeParticipant(invited.back().id)));
  EXPECT_EQ(details->state().participants.size(), invited.size() - 1);

  server.act("rest/fail", {{"call", "POST /meetings/{m}/start"}});
  EXPECT_FALSE(await(details->startMeeting()));
  EXPECT_EQ(meeting().title, "Second review");
  EXPECT_TRUE(await(details->startMeeting()));
  EXPECT_TRUE(details->state().isStarted());
  EXPECT_TRUE(await(details->deleteMeeting()));
}

class MeetingOptions : public SignedIn {};

TEST_F(MeetingOptions, CanBeChangedAfterTheMoveToASmallerPlan) {
  const auto details = meetingDetailsNotifierProvider("design-review");
  server.act("limit", {{"metricKey", "meeting.participants.max"}, {"limit", 20}});
  EXPECT_TRUE(await(details->changeOption(&MeetingModel::participantVideoOn, false)));
  EXPECT_EQ(details->state().meeting->maxParticipants, 20);
}

}  // namespace
}  // namespace app
