/*
 * Runs both sides of ringing somebody into a meeting, over REST and the realtime channel of the
 * test server. Ringing is the side being called: frames and REST answers start and end the one
 * ring that its notifier holds. Calling is the host's side, which keeps a status for each person
 * by id. Both fixtures replace the channel before they connect and then wait until the server
 * knows their subscription, since frames sent earlier would be lost.
 */
#include "core/constants/ws_destinations.h"
#include "core/utils/json.h"
#include "data/repositories/livekit_repository.h"
#include "providers/app_router.h"
#include "providers/room/ring_host_provider.h"
#include "providers/room/ring_provider.h"
#include "providers/signed_in.h"

using namespace std::chrono_literals;

namespace app {
namespace {

/// Anna is at her computer, and not in the meeting.
class Ringing : public SignedIn {
 protected:
  Ringing() {
    webSocketNotifierProvider()->connect();
    waitFor([] { return webSocketNotifierProvider()->state().isConnected(); });
    // So that nothing is sent before the server knows whom to tell.
    waitFor([&] { return toJsonText(server.look("realtime")).contains("/user/queue/ring"); });
  }
  void call() { server.act("ring"); }
  // Fills in the meeting unless the frame names one itself, as emplace leaves an existing key
  // alone.
  void send(ValueMap frame) {
    frame.emplace("publicJoinId", "stand-up");
    server.act("realtime/publish", {{"destination", "/user/queue/ring"}, {"body", frame}, {"user", "anna"}});
  }
  bool rings() const { return ring->state().has_value(); }
  bool ringsSoon() {
    return waitFor([&] { return rings(); });
  }
  bool endsSoon() {
    return waitFor([&] { return !rings(); });
  }

  // Members are set up before the constructor's body runs, so the replaced channel is in place by
  // the time connect() is called.
  Subscription channel =
      webSocketNotifierProvider.replace([this] { return std::make_shared<WebSocketNotifier>(server.realtime()); });
  std::shared_ptr<RingNotifier> ring = ringProvider();
};

TEST_F(Ringing, EndsWithTheAnswerAndLeadsToTheLobby) {
  call();
  ASSERT_TRUE(ringsSoon());
  EXPECT_EQ(ring->state()->callerName, "Ben Okafor");
  // Accepting takes three effects together: the server agrees, the ring ends, and the router goes
  // to the meeting's preview.
  EXPECT_TRUE(await(ring->accept()));
  EXPECT_FALSE(rings());
  EXPECT_EQ(appRouterProvider()->state().location(), "/room/stand-up/preview");

  call();
  ASSERT_TRUE(ringsSoon());
  // Set up once it rings, so that a refused answer is seen to make accept() return false.
  refuse("POST /meetings/rings/{r}/accept");
  EXPECT_FALSE(await(ring->accept()));
}

TEST_F(Ringing, EndsWhenItIsOverElsewhere) {
  // The expiry is in milliseconds since the epoch by the server's clock, so it is built from
  // serverNow() and not from the local time.
  const double now = std::chrono::duration<double, std::milli>(serverNow().time_since_epoch()).count();
  bool rang = false;  // on a busy machine, it is over before anybody looks
  // Notes that it rang at any time, as the ring lasts just 600 ms and polling could miss it. The
  // subscription has to be kept, or the listening would stop.
  const auto heard = ring->listen([&](const auto& call) { rang |= call.has_value(); });
  send({{"event", "RING_START"}, {"ringId", "a"}, {"expiresAt", now + 600}});
  ASSERT_TRUE(waitFor([&] { return rang; }));
  send({{"event", "RING_START"}, {"ringId", "b"}});
  // The cancel names "b", so it is not what should end "a".
  send({{"event", "RING_CANCEL"}, {"ringId", "b"}});
  EXPECT_TRUE(endsSoon());  // by its own time

  // A ring without an id is passed over, since no cancel could ever name it. A caller's name of
  // the wrong type does not stop "c" from ringing.
  send({{"event", "RING_START"}, {"ringId", ""}});
  send({{"event", "RING_START"}, {"ringId", "c"}, {"callerName", 7}});
  ASSERT_TRUE(ringsSoon());
  EXPECT_EQ(ring->state()->ringId, "c");
  send({{"event", "RING_CANCEL"}, {"ringId", "c"}});
  EXPECT_TRUE(endsSoon());

  call();
  ASSERT_TRUE(ringsSoon());
  await(authNotifierProvider()->logout());
  // No waiting here: the ring must be gone as soon as logging out is done.
  EXPECT_FALSE(rings());
}

TEST_F(Ringing, AsksWhetherItStillRings) {
  call();
  ASSERT_TRUE(ringsSoon());
  await(ring->revalidate());
  EXPECT_TRUE(rings());
  // A failed request says nothing about the ring, so it goes on. Just a proper answer may end it.
  refuse("GET /meetings/rings/{r}");
  await(ring->revalidate());
  EXPECT_TRUE(rings());
  // Prepares a successful answer that says it no longer rings. revalidate() is not called this
  // time: losing the channel has to make the notifier ask by itself, as a cancel may have been
  // missed meanwhile.
  server.act("rest/fail", {{"call", "GET /meetings/rings/{r}"}, {"status", 200}, {"ringing", false}});
  server.act("realtime/drop");
  EXPECT_TRUE(endsSoon());
}

// Puts the user into the meeting without a real connection. The token is needed for guests alone.
struct Inside : RoomNotifier {
  explicit Inside(std::optional<LiveKitTokenResponse> token = {}) {
    set({.phase = RoomState::Phase::connected, .meetingUuid = "stand-up", .token = std::move(token)});
  }
};

/// Ben is the meeting's host, and Anna is missing.
class Calling : public SignedIn {
 protected:
  Calling() {
    signIn("ben");
    webSocketNotifierProvider()->connect();
    waitFor([&] { return toJsonText(server.look("realtime")).contains("/user/queue/ring-status"); });
  }
  // Anna's status as the host sees it, or an empty string where there is none.
  std::string anna() const {
    const auto& states = host->state().states;
    const auto found = states.find("u:1");
    return found == states.end() ? "" : found->second;
  }

  struct Door : WaitingRoomParticipantsNotifier {
    using WaitingRoomParticipantsNotifier::set;
    using WaitingRoomParticipantsNotifier::WaitingRoomParticipantsNotifier;
  };
  // The cast holds because the provider is replaced by one that makes a Door, so it must not be
  // used without that replacement.
  static Door& door() { return static_cast<Door&>(*waitingRoomParticipantsNotifierProvider("stand-up")); }

  Subscription inside = roomNotifierProvider.replace([] { return std::make_shared<Inside>(); });
  Subscription doors = waitingRoomParticipantsNotifierProvider.replace(
      [](const std::string& meeting) { return std::make_shared<Door>(meeting); });
  Subscription channel =
      webSocketNotifierProvider.replace([this] { return std::make_shared<WebSocketNotifier>(server.realtime()); });
  // Comes after the replacements, so that whatever it looks up is already theirs.
  std::shared_ptr<RingHostNotifier> host = ringHostProvider("stand-up");
};

TEST_F(Calling, ShowsWhatBecomesOfIt) {
  ASSERT_TRUE(waitFor([&] { return !host->state().candidates.empty(); }));
  const auto calling = start(host->ring("u:1"));
  // Shown at once, before the server has answered.
  EXPECT_EQ(anna(), "RINGING");
  EXPECT_TRUE(await(calling));
  EXPECT_EQ(anna(), "RINGING");
  // Turned down because the first call still rings, and the failed attempt takes the status away
  // again.
  EXPECT_FALSE(await(host->ring("u:1")));  // as long as it rings
  EXPECT_EQ(anna(), "");
}

TEST_F(Calling, LeavesOutWhoWaitsToBeLetIn) {
  ASSERT_TRUE(waitFor([&] { return !host->state().candidates.empty(); }));
  // Whoever is in the waiting room has already come, so Anna is not rung and ringAll() has nobody
  // left to call.
  door().set({{.participantKey = "u:1"}});
  EXPECT_FALSE(await(host->ringAll()));  // nobody else is missing
  EXPECT_EQ(anna(), "");
  door().set({});
  EXPECT_TRUE(await(host->ringAll()));
}

TEST_F(Calling, ForgetsACallThatEndedWhileTheChannelWasDown) {
  ASSERT_TRUE(await(host->ring("u:1")));
  // The server only passes this frame on and holds no ring for "u:9". After the channel returns,
  // statuses are compared with what really rings, so "u:9" goes and Anna stays.
  server.act("realtime/publish",
             {{"destination", "/user/queue/ring-status"},
              {"body", ValueMap{{"event", "RING_STATUS"}, {"canonicalId", "u:9"}, {"state", "RINGING"}}}});
  ASSERT_TRUE(waitFor([&] { return host->state().states.contains("u:9"); }));
  server.act("realtime/drop");
  EXPECT_TRUE(waitFor([&] { return !host->state().states.contains("u:9"); }));
  EXPECT_EQ(anna(), "RINGING");
}

// Uses the plain fixture, as Calling would sign in as Ben. A guest has no account, so the token
// gives both the room and the channel their access.
TEST_F(SignedIn, AGuestWhoIsCoHostMayCall) {
  await(authNotifierProvider()->logout());
  const auto token = await(LiveKitRepository(apiClientProvider())
                               .generateToken("stand-up", {.participantName = "Zoë", .guestParticipantId = "7"}));
  // The token is dereferenced from here on, so the test cannot go on without it.
  ASSERT_TRUE(token);
  server.act("member/co-host", {{"user", "Zoë"}});
  const auto instead = roomNotifierProvider.replace([&] { return std::make_shared<Inside>(*token); });
  const auto channel =
      webSocketNotifierProvider.replace([&] { return std::make_shared<WebSocketNotifier>(server.realtime()); });
  const auto host = ringHostProvider("stand-up");
  webSocketNotifierProvider()->connect({.chatToken = *token->chatToken, .meetingId = "stand-up"});
  ASSERT_TRUE(waitFor([] { return webSocketNotifierProvider()->state().isConnected(); }));
  EXPECT_TRUE(await(host->ring("u:1")));
  // This status goes to the destination shared by the meeting's hosts and not to a user's own
  // queue, and the guest has to hear it there.
  server.act("realtime/publish",
             {{"destination", WsDestinations::meetingHosts("stand-up")},
              {"body", ValueMap{{"event", "RING_STATUS"}, {"canonicalId", "u:1"}, {"state", "DECLINED"}}}});
  EXPECT_TRUE(waitFor([&] { return host->state().states.at("u:1") == "DECLINED"; }));
  // One handshake in all means that the channel was never dropped and opened again along the way.
  EXPECT_EQ(server.count("GET /ws/meetings-native"), 1u) << "lost the channel";
}

}  // namespace
}  // namespace app
