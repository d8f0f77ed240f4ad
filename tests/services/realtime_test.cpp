/*
 * Runs the STOMP client against the practice server and looks at both ends: the phases the
 * notifier reports, and the frames and connection attempts the server has noted. Most tests
 * subscribe first and connect afterwards, then let the server drop, refuse or ignore the
 * connection. What is checked is that the notifier comes back by itself, with its subscriptions
 * and without repeating what was refused. One test leaves the notifier out and opens a bare
 * connection.
 */
#include <libsoup/soup.h>

#include "core/constants/ws_destinations.h"
#include "core/utils/json.h"
#include "data/datasources/chat_remote_datasource.h"
#include "data/models/websocket_event.h"
#include "data/repositories/livekit_repository.h"
#include "providers/websocket_keepalive_provider.h"
#include "services/realtime/websocket_notifier.h"
#include "support/device.h"
#include "support/practice_server.h"

namespace app {
namespace {

using namespace std::chrono_literals;
using Phase = WebSocketState::Phase;

TEST(Stomp, ReadsWhatItWrote) {
  // The header has a colon in its name, and in its value a line break as well as a backslash
  // followed by "n", which must not be mixed up when unescaped. The body holds the six characters
  // of a JSON escape, not a zero byte, and a letter of two bytes.
  const StompFrame frame{.command = "SEND", .headers = {{"a:b", "1\n2\\n:"}}, .body = "{\"text\": \"\\u0000é\"}"};
  // Line ends before and after a frame are heart-beats and have to be skipped.
  const auto copy = StompFrame::parse("\r\n\n" + frame.toText() + "\n");
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->headers, frame.headers);
  EXPECT_EQ(copy->body, frame.body);
  // STOMP doesn't escape the headers of CONNECTED, so "\c" stays as it is here instead of becoming
  // a colon. Lines may also end in CR LF.
  EXPECT_EQ(StompFrame::parse("CONNECTED\r\na:b\\c\r\n\r\n" + std::string(1, '\0'))->header("a"), "b\\c");
  // Neither an empty text, a lone heart-beat nor a frame without its closing zero byte may give
  // half a frame.
  for (const char* none : {"", "\n", "MESSAGE", "MESSAGE\n\nbody", "MESSAGE\nheader\n\n"}) {
    EXPECT_FALSE(StompFrame::parse(none)) << none;
  }
}

// A notifier for one device together with the phases it went through, in order. The listener keeps
// a pointer to this object, so a channel has to stay where it was made.
struct Channel {
  Channel(PracticeServer& server, Device& device)
      : notifier(std::make_shared<WebSocketNotifier>(server.realtime(), device.session, 2s)),
        listening(notifier->listen([this](const WebSocketState& state) { phases.push_back(state.phase); })) {}
  // Returns at once if the phase is already there, so it can't tell a new connection from one that
  // has lasted.
  bool reaches(Phase phase) {
    return waitFor([&] { return notifier->state().phase == phase; });
  }
  std::shared_ptr<WebSocketNotifier> notifier;
  std::vector<Phase> phases;
  // Declared last: it is made when notifier and phases exist, and it ends before they are
  // destroyed.
  Subscription listening;
};

class Realtime : public testing::Test {
 protected:
  // Runs before the members are destroyed, so whatever the providers keep is let go while the
  // server still exists.
  void TearDown() override { releaseKept(); }

  /// The frames that the server got, without heart-beats.
  std::vector<std::string> frames() {
    std::vector<std::string> commands;
    for (const Value& frame : *server.look("realtime").get<ValueList>("frames")) {
      commands.push_back(*frame.get<std::string>("command"));
    }
    return commands;
  }
  /// When somebody tried to connect.
  std::vector<Time> attempts() {
    std::vector<Time> times;
    const Value log = server.look("log", {{"call", "GET /ws/meetings-native"}});
    for (const Value& attempt : *log.get<ValueList>("log")) {
      // The time is the one the server noted for the attempt, so it can be compared with a moment
      // taken in the test.
      times.push_back(parseServerTime(*attempt.get<std::string>("at")).value());
    }
    return times;
  }
  void publish(const std::string& destination) {
    server.act("realtime/publish", {{"destination", destination}, {"body", ValueMap{}}});
  }

  PracticeServer server;
};

// A connection is lost for two seconds while one of two subscriptions to the same topic is given
// up. Afterwards just the other one may be asked for again.
TEST_F(Realtime, ComesBackWithAValidTokenAndEverySubscriptionOnce) {
  Device device(server.api());
  // The token from signing in has run out as soon as it is issued. The notifier has to get a fresh
  // one, which lasts 900 seconds, before it can connect.
  server.act("token-seconds", {{"seconds", 0}});
  device.signIn();
  server.act("token-seconds", {{"seconds", 900}});
  Channel channel(server, device);
  int kept = 0, dropped = 0;
  const auto topic = WsDestinations::userProfile(1);
  const auto subscription = channel.notifier->subscribe(topic, [&](const StompFrame&) { ++kept; });
  auto other = channel.notifier->subscribe(topic, [&](const StompFrame&) { ++dropped; });
  channel.notifier->connect();
  ASSERT_TRUE(channel.reaches(Phase::connected));
  publish(topic);
  EXPECT_TRUE(waitFor([&] { return kept == 1 && dropped == 1; }));

  const Time lost = std::chrono::system_clock::now();
  server.act("realtime/drop", {{"seconds", 2}});
  ASSERT_TRUE(channel.reaches(Phase::connecting));
  // Nothing is queued while the connection is down; the caller learns that the message wasn't
  // sent.
  EXPECT_FALSE(channel.notifier->send("/app/meeting/stand-up/chat", ValueMap{}));
  // Assigning an empty subscription ends the old one. As there is no connection at this moment,
  // the server is told nothing, and the list of frames below has no UNSUBSCRIBE.
  other = {};
  ASSERT_TRUE(channel.reaches(Phase::connected));
  publish(topic);
  EXPECT_TRUE(waitFor([&] { return kept == 2; }));
  EXPECT_EQ(dropped, 1);
  // Tries that fail during the loss don't show as phases of their own: it stays at connecting
  // until it succeeds.
  EXPECT_EQ(channel.phases, (std::vector{Phase::connecting, Phase::connected, Phase::connecting, Phase::connected}));
  EXPECT_EQ(frames(), (std::vector<std::string>{"CONNECT", "SUBSCRIBE", "SUBSCRIBE", "CONNECT", "SUBSCRIBE"}));
  const auto attempts = this->attempts();
  ASSERT_GE(attempts.size(), 3u);
  // The first attempt is the original connection, so the third is the second try after the loss.
  // It may come 1250 ms after the loss at the earliest; two equal waits of 500 ms would bring it
  // after about 1000.
  EXPECT_GE(attempts[2] - lost, 500ms + 750ms) << "waits no longer after a second failure";
}

TEST_F(Realtime, WhatWasSaidDuringALossCanBeAskedFor) {
  Device device(server.api());
  device.signIn("anna");
  // The chat token is needed twice, for the connection and for asking for the history.
  const auto token = await(LiveKitRepository(device.client).generateToken("stand-up", {})).value();
  const MeetingPass pass{"stand-up", *token.chatToken};
  Channel channel(server, device);
  std::vector<std::int64_t> heard;
  const auto subscription = channel.notifier->subscribe("/topic/meeting/stand-up/chat", [&](const StompFrame& frame) {
    heard.push_back(*parseJson(frame.body)->get<std::int64_t>("id"));
  });
  channel.notifier->connect({.chatToken = pass.chatToken});
  ASSERT_TRUE(channel.reaches(Phase::connected));
  server.act("member/say", {{"user", "Mira Holm"}, {"text", "before"}});
  ASSERT_TRUE(waitFor([&] { return heard.size() == 1; }));

  server.act("realtime/drop", {{"seconds", 3}});
  ASSERT_TRUE(channel.reaches(Phase::connecting));
  server.act("member/say", {{"user", "Mira Holm"}, {"text", "meanwhile"}});
  ASSERT_TRUE(channel.reaches(Phase::connected));
  // The id of the last message heard is where the history starts, so "before" is not sent again.
  const auto missed = await(ChatRemoteDatasource(device.client).getHistory(pass, heard[0])).value();
  ASSERT_EQ(missed.messages.size(), 1u);
  EXPECT_EQ(missed.messages[0].content, "meanwhile");
  // The connection itself doesn't deliver what was said during the loss; whoever listens has to
  // ask for it.
  EXPECT_EQ(heard.size(), 1u);
}

// Calling connect again matters only if it brings a different chat token. Then the old connection
// is closed properly, and the subscription moves to the new one.
TEST_F(Realtime, TakesLeaveAndComesBackForANewChatToken) {
  Device device(server.api());
  device.signIn();
  Channel channel(server, device);
  const auto subscription = channel.notifier->subscribe(WsDestinations::userSession(1), [](const StompFrame&) {});
  channel.notifier->connect({.chatToken = "one"});
  ASSERT_TRUE(channel.reaches(Phase::connected));
  channel.notifier->connect({.chatToken = "one"});
  // No token at all doesn't count as a different one.
  channel.notifier->connect();
  EXPECT_EQ(channel.notifier->state().phase, Phase::connected);
  channel.notifier->connect({.chatToken = "two"});
  ASSERT_TRUE(channel.reaches(Phase::connected));
  // There is one DISCONNECT, from changing to "two"; the repeated calls before it have sent
  // nothing.
  EXPECT_EQ(frames(), (std::vector<std::string>{"CONNECT", "SUBSCRIBE", "DISCONNECT", "CONNECT", "SUBSCRIBE"}));
  channel.notifier->disconnect();
  // The frame is on its way when disconnect returns, so the server may see it a little later.
  EXPECT_TRUE(waitFor([&] { return frames().back() == "DISCONNECT"; }));
}

TEST_F(Realtime, KnowsGuestsByWhatTheySay) {
  Device device(server.api());
  Channel channel(server, device);
  // The line break in the name must not begin a header of its own. The server lists the header
  // names it got, and X-Chat-Token may not be among them.
  channel.notifier->connect({.guestName = "Gus\nX-Chat-Token:stolen", .meetingId = "stand-up"});
  ASSERT_TRUE(channel.reaches(Phase::connected));
  const Value connect = server.look("realtime").get<ValueList>("frames")->front();
  EXPECT_EQ(*connect.get<ValueList>("headers"),
            (ValueList{"X-Guest-Name", "X-Meeting-Id", "accept-version", "heart-beat"}));
}

TEST_F(Realtime, SaysThatItIsRefusedAndTriesAgain) {
  Device device(server.api());
  Channel channel(server, device);
  channel.notifier->connect({.chatToken = "wrong", .meetingId = "stand-up"});
  ASSERT_TRUE(channel.reaches(Phase::error));
  EXPECT_TRUE(channel.notifier->state().isAuthError);
  // A refusal doesn't stop the notifier; it tries again by itself and still reports the same
  // reason.
  EXPECT_TRUE(waitFor([&] { return server.count("GET /ws/meetings-native") >= 2; }));
  EXPECT_TRUE(channel.notifier->state().isAuthError);
  device.signIn();
  // Once somebody is signed in, connecting without any options is enough to get out of the error.
  channel.notifier->connect();
  EXPECT_TRUE(channel.reaches(Phase::connected));
}

// A guest may not listen to the ring queue, and asking for it costs the connection. The next
// connection leaves that topic out, or it would be lost again and again.
TEST_F(Realtime, AsksOnlyOnceForWhatIsRefusedUntilSomebodyElseAsks) {
  Device device(server.api());
  Channel channel(server, device);
  int calls = 0;
  const auto refused = channel.notifier->subscribe("/user/queue/ring", [&](const StompFrame&) { ++calls; });
  const auto allowed = channel.notifier->subscribe("/topic/meeting/stand-up", [](const StompFrame&) {});
  channel.notifier->connect({.guestName = "Gus", .meetingId = "stand-up"});
  ASSERT_TRUE(channel.reaches(Phase::error));
  // The guest was let in; just one topic was refused, which is not reported as a failed sign-in.
  EXPECT_FALSE(channel.notifier->state().isAuthError);
  ASSERT_TRUE(channel.reaches(Phase::connected));
  // Leaves time for a third attempt, which the count would show.
  letPass(1s);
  EXPECT_EQ(server.count("GET /ws/meetings-native"), 2u);

  // A signed-in user may listen to what the guest could not, so the topic is asked for again with
  // the handler given at the start.
  device.signIn();
  channel.notifier->connect();
  ASSERT_TRUE(channel.reaches(Phase::connected));
  publish("/user/queue/ring");
  EXPECT_TRUE(waitFor([&] { return calls == 1; }));
}

TEST_F(Realtime, NobodyLeadsItToAnotherPlace) {
  SoupServer* guide = soup_server_new(nullptr, nullptr);
  std::string address = "http" + server.realtime().substr(2);
  // The plus turns the lambda into the plain function pointer that libsoup takes. It can't capture
  // anything, so the address comes in as user data and has to live as long as the guide.
  const auto lead = +[](SoupServer*, SoupServerMessage* message, const char*, GHashTable*, gpointer address) {
    soup_server_message_set_redirect(message, 302, static_cast<std::string*>(address)->c_str());
  };
  soup_server_add_handler(guide, nullptr, lead, &address, nullptr);
  soup_server_listen_local(guide, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr);
  GSList* places = soup_server_get_uris(guide);
  const int port = g_uri_get_port(static_cast<GUri*>(places->data));
  g_slist_free_full(places, reinterpret_cast<GDestroyNotify>(g_uri_unref));

  const auto connection = std::make_shared<StompConnection>(nullptr, 2s);
  const std::string there = "ws://127.0.0.1:" + std::to_string(port) + "/ws";
  EXPECT_FALSE(await(connection->open(there, {{"Authorization", "Bearer x"}})));
  // The redirect is not followed, so the authorization header doesn't reach a place other than the
  // one asked for.
  EXPECT_EQ(server.count("GET /ws/meetings-native"), 0u);
  g_object_unref(guide);
}

// Five seconds of silence are longer than the two seconds given to the notifier. The first attempt
// is given up, and a later one gets through.
TEST_F(Realtime, GivesUpOnASilentServerAndTriesAgain) {
  Device device(server.api());
  device.signIn();
  Channel channel(server, device);
  server.act("realtime/silence", {{"seconds", 5}});
  channel.notifier->connect();
  EXPECT_TRUE(channel.reaches(Phase::connected));
  EXPECT_GE(server.count("GET /ws/meetings-native"), 2u);
}

TEST_F(Realtime, StaysOpenWhileSomebodyIsSignedIn) {
  Device device(server.api());
  device.signIn();
  Channel channel(server, device);
  // Puts the channel's notifier where the keep-alive looks for one, so its phases can be watched
  // here.
  const auto channels = webSocketNotifierProvider.replace([&] { return channel.notifier; });
  const auto auth = authNotifierProvider();
  auth->set({AuthState::Unauthenticated{}});
  const auto keepAlive = webSocketKeepAliveProvider();
  EXPECT_EQ(channel.notifier->state().phase, Phase::disconnected);

  auth->set({AuthState::Authenticated{*await(device.auth.getCachedUser())}});
  EXPECT_TRUE(channel.reaches(Phase::connected));
  channel.notifier->disconnect();  // as a page does that leaves its meeting
  EXPECT_TRUE(channel.reaches(Phase::connected));

  auth->set({AuthState::Unauthenticated{}});
  // Read without waiting: signing out has to close the connection at once.
  EXPECT_EQ(channel.notifier->state().phase, Phase::disconnected);
  // The window becoming active must not reconnect somebody who is signed out.
  windowActiveProvider()->set(true);
  EXPECT_EQ(channel.notifier->state().phase, Phase::disconnected);
}

TEST_F(Realtime, TellsParticipantsWhatOthersDo) {
  Device anna(server.api()), ben(server.api());
  anna.signIn("anna");
  ben.signIn("ben");
  for (Device* device : {&anna, &ben})
    ASSERT_TRUE(await(device->client->post("/meetings/stand-up/livekit/token", ValueMap{{"takeover", false}})));
  Channel annas(server, anna), bens(server, ben);
  std::vector<WsEventType> events;
  const auto subscription = bens.notifier->subscribe(
      WsDestinations::meetingParticipants("stand-up"),
      [&](const StompFrame& frame) { events.push_back(WebSocketEvent::parse(frame.body)->type); });
  annas.notifier->connect();
  bens.notifier->connect();
  ASSERT_TRUE(annas.reaches(Phase::connected) && bens.reaches(Phase::connected));
  // Being connected doesn't mean that the server has read the subscription. Without this wait the
  // raised hand could be sent before ben listens, and be lost. Anna subscribes to nothing, so the
  // one SUBSCRIBE is his.
  ASSERT_TRUE(waitFor([&] { return std::ranges::count(frames(), "SUBSCRIBE") == 1; }));
  EXPECT_TRUE(annas.notifier->send(WsDestinations::handRaise("stand-up"),
                                   ValueMap{{"type", "PARTICIPANT_EVENT"}, {"eventType", "HAND_RAISED"}}));
  EXPECT_TRUE(waitFor([&] { return !events.empty(); }));
  EXPECT_EQ(events, std::vector{WsEventType::handRaised});
}

}  // namespace
}  // namespace app
