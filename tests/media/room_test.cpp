// Two or more clients and a media server, all real.
#include "media/room.h"

#include <gio/gio.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <thread>

#include "core/utils/redaction.h"
#include "media/capture/camera.h"
#include "media/capture/microphone.h"
#include "media/stun.h"
#include "media/view.h"
#include "support/practice_server.h"

using namespace std::chrono_literals;
using media::Device;
using media::Publication;
using media::Room;
using media::Source;

namespace {

// Brings clients into rooms of a practice server and checks what they see, hear and are told while
// rooms are joined, disturbed and left. A client needs a seat before it connects; it then turns
// its devices on and publishes their tracks, and another one follows them. Taps count pictures and
// sounds in atomics, and the room's callbacks add words to a log that tests compare. server.act()
// causes the trouble: silence, restarts, dropped or muted members. As the effects come later,
// tests poll for them with waitFor.
const auto kIgnore = [](const media::DeviceError&) {};

/// What lets a guest into a meeting.
struct Seat {
  std::string url, token, identity;
};
// The name serves as the participant's name, guest id and device id. The identity comes back from
// the server, and it is what clients are found by in a room.
Seat seatFor(const PracticeServer& server, const std::string& name) {
  app::HttpClient http({.baseUrl = server.api(), .log = false});
  const auto reply = await(
      http.send({.method = "POST",
                 .path = "/meetings/stand-up/livekit/token",
                 .body = app::ValueMap{{"participantName", name}, {"guestParticipantId", name}, {"deviceId", name}}}));
  const auto json = reply.value().json();
  const auto field = [&](const char* key) { return *json.at("token")->get<std::string>(key); };
  return {field("wsUrl"), field("accessToken"), field("participantId")};
}

/// Somebody in the room, with a camera and a noisy microphone, who looks at and listens to one
/// other.
struct Client {
  explicit Client(const std::string& who) : name(who) { processing->enable(false); }  // they hear noise

  // Keeps the seat, since others look for this client by its identity. Tests that need the seat
  // earlier call seatFor and connect themselves.
  void join(PracticeServer& server) {
    seat = seatFor(server, name);
    await(room->connect(seat.url, seat.token));
  }
  void turnOn() {
    await(camera.turnOn({.kind = Device::Kind::camera, .elements = "videotestsrc is-live=true pattern=ball"}));
    await(microphone.use({.kind = Device::Kind::microphone,
                          .elements = "audiotestsrc is-live=true wave=white-noise samplesperbuffer=480"}));
    await(microphone.turnOn());
  }

  /// What another client sends; null if it is unknown.
  const Publication* find(const Client& other, Source source) const {
    for (const auto& participant : room->participants())
      if (participant->identity == other.seat.identity) return participant->find(source);
    return nullptr;
  }
  /// Starts to receive it.
  void follow(const Client& other, Source source) {
    // A failed ASSERT leaves only this method. The test itself goes on, unless it wraps the call
    // in ASSERT_NO_FATAL_FAILURE.
    ASSERT_TRUE(waitFor([&] { return receives(other, source); }));
  }
  /// Asks for it, and looks at or listens to what comes. Who had to connect anew may send it as another publication, so
  /// ask again after that, as screens do.
  bool receives(const Client& other, Source source) {
    const auto* sent = find(other, source);
    if (!sent) return false;
    // Asked each time, also for a publication that is known already, because a new one after
    // reconnecting hasn't been asked for yet.
    room->want(sent->sid, true);
    // Taps again only if the track is another one, so polling doesn't count pictures twice. As
    // seen keeps the old track alive, a new one can't have the same address by chance.
    if (sent->video && sent->video != seen) {
      seen = sent->video;
      seeing = seen->tap([this](const media::FramePtr& frame) {
        width = frame->width;
        ++pictures;
      });
    }
    if (sent->audio && sent->audio != heard) {
      heard = sent->audio;
      hearing = heard->tap([this](const media::Piece& piece) {
        // Silent pieces don't count, so sounds tells that noise arrives and not only that a track
        // is running.
        if (std::ranges::max(piece) > 500) ++sounds;
      });
    }
    return sent->arrived();
  }
  // Takes half a second, and starts the count from 0. After it has returned true, the counter
  // shows whether a picture has come since.
  bool seesNothing() {
    pictures = 0;
    letPass(500ms);
    return pictures == 0;
  }
  /// Whether anything is heard from now on.
  bool hears(std::chrono::milliseconds limit = 20s) {
    // Returns as soon as more than five loud pieces have come, but needs the whole limit to say
    // no. Tests that expect silence therefore pass a short one.
    sounds = 0;
    return waitFor([&] { return sounds > 5; }, limit);
  }

  const std::string name;
  Seat seat;
  std::string log;
  media::Camera camera{kIgnore, "camera of " + name};
  std::shared_ptr<media::Processing> processing = std::make_shared<media::Processing>();
  media::Microphone microphone{processing, kIgnore, "microphone of " + name};
  std::atomic<int> pictures = 0, width = 0, sounds = 0;
  // Each callback adds a word and a space, so tests can compare the whole log or its end, such as
  // "reconnected ". Sources and reasons for the end appear as the numbers of their enums.
  std::shared_ptr<Room> room = Room::create({
      .reconnecting = [this] { log += "reconnecting "; },
      .reconnected = [this] { log += "reconnected "; },
      .ended = [this](Room::End end) { log += "ended" + std::to_string(int(end)) + " "; },
      .data =
          [this](const media::DataPacket& packet) {
            log += packet.sender + ":" + packet.topic + ":" + packet.data + " ";
          },
      .endedByServer = [this](Source source) { log += "muted" + std::to_string(int(source)) + " "; },
  });
  std::shared_ptr<media::VideoTrack> seen;
  std::shared_ptr<media::AudioTrack> heard;
  // Last, and so destroyed first: the taps write into the counters above and must not outlive
  // them.
  media::Tap seeing, hearing;
};

/// Two in a meeting. Anna's devices are on, and she sends her camera.
struct RoomOfTwo : testing::Test {
  RoomOfTwo() {
    anna.join(server);
    ben.join(server);
    anna.turnOn();
    await(anna.room->publish(Source::camera, anna.camera.track(), {}));
  }
  // Before the clients, so that it is still there while they are destroyed.
  PracticeServer server;
  Client anna{"anna-anna"}, ben{"ben-ben-ben"};
};

TEST_F(RoomOfTwo, PeopleSeeAndHearEachOtherAsTheyWish) {
  await(anna.room->publish(Source::microphone, anna.microphone.track()));
  ben.follow(anna, Source::camera);
  ben.follow(anna, Source::microphone);
  EXPECT_TRUE(waitFor([&] { return ben.pictures > 30 && ben.width == 1280; }, 60s));  // one a second if it is busy
  EXPECT_TRUE(ben.hears());
  const auto sent = await(anna.room->sendStats(Source::camera));
  // The camera is sent in three sizes at once, from which a receiver can be given the one that
  // fits.
  EXPECT_EQ(sent.layers.size(), 3u);
  EXPECT_EQ(sent.codec, "video/VP8");
  EXPECT_GT(sent.bytes, 0u);

  // What is shown small is sent small.
  {
    media::View tile(ben.find(anna, Source::camera)->video, [] {});
    // The area of the view decides which size is sent: 320 wide brings the layer of 320. At 1600
    // the largest one, 1280, has to do, and the view enlarges it itself.
    tile.setArea({.width = 320, .height = 180});
    EXPECT_TRUE(waitFor([&] { return ben.width == 320; }));
    tile.setArea({.width = 1600, .height = 900});
    EXPECT_TRUE(waitFor([&] { return ben.width == 1280; }));
    EXPECT_EQ(tile.picture()->width, 1600);
  }

  // A muted track sends nothing, and not black pictures.
  anna.room->setMuted(Source::camera, true);
  EXPECT_TRUE(waitFor([&] { return ben.seesNothing(); }));  // once what was on its way is there
  anna.room->setMuted(Source::camera, false);
  EXPECT_TRUE(waitFor([&] { return ben.pictures > 5; }));

  // Another size, without anybody noticing but by the picture.
  await(anna.camera.turnOn({.kind = Device::Kind::camera, .elements = "videotestsrc is-live=true"},
                           {.width = 640, .height = 480}));
  EXPECT_TRUE(waitFor([&] { return ben.width == 640; }));

  // The publication stays known but no longer arrives, unlike after unpublish below, when find()
  // returns null.
  ben.room->want(ben.find(anna, Source::camera)->sid, false);
  EXPECT_TRUE(waitFor([&] { return !ben.find(anna, Source::camera)->arrived(); }));
  ben.room->send("reaction", "clap", true);
  // Compares the whole log, so it also shows that Anna's own muting wasn't reported as done by the
  // server.
  EXPECT_TRUE(waitFor([&] { return anna.log == ben.seat.identity + ":reaction:clap "; })) << anna.log;

  await(anna.room->unpublish(Source::camera));
  EXPECT_TRUE(waitFor([&] { return !ben.find(anna, Source::camera); }));
  await(anna.room->disconnect());
  EXPECT_TRUE(waitFor([&] { return ben.room->participants().size() == 2; }));  // with who is always there
}

TEST_F(RoomOfTwo, ASharedScreenHasASmallerSizeForThinLinesButComesWholeToSmallWindows) {
  const auto screen = media::VideoTrack::create("screen");
  media::FrameBuffer grey(3840, 2160, 0);
  // A byte for the brightness of each pixel and half as many again for the two colour planes,
  // which lie behind it: 3840 * 2160 * 3 / 2 = 12441600 bytes. The value 128 is grey in all three.
  std::fill_n(grey.data(0), 3840 * 2160 * 3 / 2, 128);
  // Pushes a picture with a new time about every 60 ms. As it is declared after the track and the
  // buffer that it refers to, it is stopped and joined before they go.
  const std::jthread maker([&](const std::stop_token& stop) {
    for (; !stop.stop_requested(); std::this_thread::sleep_for(60ms)) {
      const auto next = std::make_shared<media::Frame>(grey);
      next->timeUs = g_get_monotonic_time();
      screen->push(next);
    }
  });
  await(anna.room->publish(Source::screen, screen, {.width = 3840, .height = 2160, .fps = 15}));
  // The next line uses the publication without checking it, so the test has to end here if it
  // never came.
  ASSERT_NO_FATAL_FAILURE(ben.follow(anna, Source::screen));
  media::View window(ben.find(anna, Source::screen)->video, [] {});
  window.setArea({.width = 320, .height = 180});
  // The screen is 3840 wide but is sent with 2560 at most, and this small window has to get that
  // size and not the 1280 that would be enough for it.
  EXPECT_TRUE(waitFor([&] { return ben.width == 2560; }, 60s)) << "at most";
  letPass(2s);  // until the server would have turned to the smaller one
  EXPECT_EQ(ben.width, 2560);
  std::vector<int> widths;
  for (const auto& layer : await(anna.room->sendStats(Source::screen)).layers) widths.push_back(layer.width);
  // The order of the layers doesn't matter here, only that there are exactly these two.
  std::ranges::sort(widths);
  EXPECT_EQ(widths, (std::vector{1280, 2560}));
}

TEST_F(RoomOfTwo, TheLastPictureOfACameraGoesWhenItIsTurnedOff) {
  ben.follow(anna, Source::camera);
  ASSERT_TRUE(waitFor([&] { return ben.pictures > 5; }));
  anna.camera.turnOff();
  anna.room->setMuted(Source::camera, true);
  ASSERT_TRUE(waitFor([&] { return ben.find(anna, Source::camera)->muted && ben.seesNothing(); }));

  // The camera is still off, so there is no new picture. Only an old one that was kept somewhere
  // could be counted now.
  anna.room->setMuted(Source::camera, false);  // and the first new picture takes its time
  ASSERT_TRUE(waitFor([&] { return !ben.find(anna, Source::camera)->muted; }));
  ben.follow(anna, Source::camera);  // as a tile does now
  // The last seesNothing() set the counter to 0, so this covers all the time since then.
  EXPECT_EQ(ben.pictures, 0);

  await(anna.room->unpublish(Source::camera));
  EXPECT_TRUE(waitFor([&] { return !ben.find(anna, Source::camera); }));
  EXPECT_EQ(ben.pictures, 0) << "the tiny ones that the server ends it with are nobody's";
}

TEST(Room, EverybodyWhoIsHeardSpeaks) {
  PracticeServer server;
  Client anna("anna-anna"), omar("omar-omar"), ben("ben-ben-ben");
  for (Client* who : {&ben, &anna, &omar}) who->join(server);
  // Whether who speaks as toWhom sees it, false if unknown there. With the same client twice it
  // asks for one's own sign.
  const auto speaks = [&](const Client& who, const Client& toWhom) {
    const auto& all = toWhom.room->participants();
    const auto found = std::ranges::find(all, who.seat.identity, &media::Participant::identity);
    return found != all.end() && (*found)->speaking;
  };
  for (Client* who : {&anna, &omar}) {
    who->turnOn();
    await(who->room->publish(Source::microphone, who->microphone.track()));
    ben.follow(*who, Source::microphone);
  }
  ASSERT_TRUE(waitFor([&] { return speaks(anna, ben) && speaks(omar, ben) && speaks(anna, anna); }));
  // A busy machine leaves gaps, but not each time.
  const auto hasGap = [&] { return waitFor([&] { return !speaks(anna, ben) || !speaks(omar, ben); }, 2s); };
  // hasGap watches for up to two seconds and returns early if one of them falls silent. This
  // passes once a whole span went by without a gap.
  EXPECT_TRUE(waitFor([&] { return !hasGap(); }));

  // Turned off but not muted: the track stays published and carries silence, which has to end the
  // sign for Ben and for Anna herself.
  anna.microphone.turnOff();  // a pause
  EXPECT_TRUE(waitFor([&] { return !speaks(anna, ben) && !speaks(anna, anna); }));
  EXPECT_TRUE(speaks(omar, ben));
  // His microphone goes on making noise, so only the muting can end the sign, also in his own
  // room.
  omar.room->setMuted(Source::microphone, true);  // what he says now is for nobody
  EXPECT_TRUE(waitFor([&] { return !speaks(omar, ben) && !speaks(omar, omar); }));
  omar.room->setMuted(Source::microphone, false);
  EXPECT_TRUE(waitFor([&] { return speaks(omar, ben); }));

  // While Ben is cut off he can't know who speaks, so the sign has to go until he is back.
  server.act("member/drop", {{"user", ben.seat.identity}, {"seconds", 1}});
  ASSERT_TRUE(waitFor([&] { return ben.log.contains("reconnecting"); }));
  EXPECT_FALSE(speaks(omar, ben)) << "nobody knows";
  EXPECT_TRUE(waitFor([&] { return speaks(omar, ben); }));
}

TEST(Room, SoundOfUnknownSourceIsAMicrophone) {
  PracticeServer server;
  Client anna("anna-anna"), ben("ben-ben-ben");
  for (Client* who : {&anna, &ben}) who->join(server);
  // Her microphone is never turned on: this is about how the publication is listed, not about its
  // sound.
  await(anna.room->publish(Source::unknown, anna.microphone.track()));
  ben.follow(anna, Source::microphone);
  EXPECT_FALSE(ben.find(anna, Source::microphone)->muted);
  server.act("member/mute", {{"user", anna.seat.identity}});
  EXPECT_TRUE(waitFor([&] { return ben.find(anna, Source::microphone)->muted; }));
}

TEST(Room, AsksTheStunServersThatItWasGiven) {
  // A bare socket that takes what is sent to it and never answers. Port 0 lets the system choose a
  // free one.
  g_autoptr(GSocket) stun = g_socket_new(G_SOCKET_FAMILY_IPV4, G_SOCKET_TYPE_DATAGRAM, G_SOCKET_PROTOCOL_UDP, nullptr);
  g_autoptr(GSocketAddress) anyPort = g_inet_socket_address_new_from_string("127.0.0.1", 0);
  ASSERT_TRUE(g_socket_bind(stun, anyPort, FALSE, nullptr));
  g_autoptr(GSocketAddress) bound = g_socket_get_local_address(stun, nullptr);
  const int port = g_inet_socket_address_get_port(G_INET_SOCKET_ADDRESS(bound));

  PracticeServer server;
  Client anna("anna-anna");
  media::useStunServers({"stun:127.0.0.1:" + std::to_string(port)});
  EXPECT_NO_THROW(anna.join(server)) << "also if they don't answer";
  // The setting belongs to no room and would otherwise still hold for the tests after this one.
  media::useStunServers({});
  // Bytes waiting in the socket prove that the client asked there.
  EXPECT_TRUE(waitFor([&] { return g_socket_get_available_bytes(stun) > 0; }));
}

TEST(Room, PicturesComeBackHoweverFastWishesChange) {
  PracticeServer server;
  Client anna("anna-anna");
  anna.join(server);
  server.act("meeting/people", {{"count", 8}});
  // Collected anew on each call, since publications come and go while the test waits.
  const auto pictures = [&] {
    std::vector<const Publication*> found;
    for (const auto& who : anna.room->participants())
      if (const auto* camera = who->find(Source::camera)) found.push_back(camera);
    return found;
  };
  const auto want = [&](bool wanted) {
    for (const auto* picture : pictures()) anna.room->want(picture->sid, wanted);
  };
  const auto arrived = [&] { return std::ranges::count_if(pictures(), &Publication::arrived); };
  ASSERT_TRUE(waitFor([&] { return pictures().size() == 9; }));  // with who is always there
  const auto all = 9;
  want(true);
  ASSERT_TRUE(waitFor([&] { return arrived() == all; }));
  for (int i = 0; i < 5; ++i) {
    // Both wishes follow each other at once, without waiting between them. The pictures must not
    // stop for that, not even for the 100 ms after it.
    want(false), want(true);
    letPass(100ms);
    EXPECT_EQ(arrived(), all) << "what is wanted again at once stays";
    // This time the wish holds until nothing arrives any more, so the pictures really have to come
    // back afterwards.
    want(false);
    ASSERT_TRUE(waitFor([&] { return arrived() == 0; }));
    want(true);
    ASSERT_TRUE(waitFor([&] { return arrived() == all; })) << arrived() << " of " << all;
  }
  // A new connection would also bring the pictures back and hide the error, but it would leave
  // words in the log.
  EXPECT_EQ(anna.log, "") << "nothing was stuck until the client connected anew";
}

// Sound devices close on threads of their own, perhaps after their meeting.
TEST(Room, TheNextMeetingBeginsWhileTheDevicesOfTheLastOneClose) {
  PracticeServer server;
  // How far the closing has got when the next one begins depends on chance, so several delays
  // between 0 and 800 microseconds try different moments.
  for (const auto later : {0us, 50us, 100us, 200us, 400us, 800us}) {
    auto last = std::make_shared<media::Processing>();
    // Holds the only reference, so the old processing is destroyed on this thread while the next
    // one is made on the test's.
    std::thread closing([&] { last.reset(); });
    std::this_thread::sleep_for(later);
    const media::Processing next;
    closing.join();
    Client anna("anna-anna");
    // Joining and leaving shows that a room still works after the two have overlapped.
    anna.join(server);
    await(anna.room->disconnect());
  }
}

// The core sends the sound of muted tracks, while everybody sees "muted".
TEST(Room, MutedIsSilentAlsoAfterReconnecting) {
  PracticeServer server;
  Client anna("anna-anna"), ben("ben-ben-ben");
  anna.join(server);
  ben.join(server);
  anna.turnOn();
  anna.microphone.turnOff();
  // The last argument publishes the track as muted from the beginning.
  await(anna.room->publish(Source::microphone, anna.microphone.track(), true));
  ben.follow(anna, Source::microphone);
  EXPECT_TRUE(ben.find(anna, Source::microphone)->muted);
  EXPECT_FALSE(ben.hears(1s));

  const auto others = anna.room->participants().size();
  // The server forgets her, so she has to come back as if she were new, with her muting intact.
  server.act("member/drop", {{"user", anna.seat.identity}, {"forget", true}});
  ASSERT_TRUE(waitFor([&] { return anna.log.contains("reconnecting"); }));
  size_t fewest = others;
  ASSERT_TRUE(waitFor([&] {
    // Looks at the number on each poll, so a list that was emptied for a while is noticed even if
    // it is full again at the end.
    fewest = std::min(fewest, anna.room->participants().size());
    return anna.log.contains("reconnected");
  }));
  EXPECT_EQ(fewest, others) << "the others were gone for a while";
  ben.follow(anna, Source::microphone);
  EXPECT_TRUE(waitFor([&] { return ben.find(anna, Source::microphone)->muted; }));
  EXPECT_FALSE(ben.hears(1s));
  // The counterpart to the silence before: now sound has to arrive, so it wasn't a broken
  // connection that kept her quiet.
  anna.room->setMuted(Source::microphone, false);
  await(anna.microphone.turnOn());
  ben.follow(anna, Source::microphone);
  EXPECT_TRUE(ben.hears());

  // Who mutes and speaks on at once wasn't muted by the server.
  const auto before = anna.log;
  // Nine changes, beginning and ending with muted, and a tenth that unmutes. What the server
  // reports back about the earlier ones arrives late, and must neither look like its own decision
  // nor mute her again.
  for (int i = 0; i < 9; ++i) anna.room->setMuted(Source::microphone, i % 2 == 0);
  anna.room->setMuted(Source::microphone, false);
  letPass(300ms);
  EXPECT_EQ(anna.log, before);
  // The first participant is the client itself.
  EXPECT_FALSE(anna.room->participants()[0]->find(Source::microphone)->muted);
  EXPECT_TRUE(waitFor([&] { return !ben.find(anna, Source::microphone)->muted; }));
  EXPECT_TRUE(ben.hears());

  server.act("member/mute", {{"user", anna.seat.identity}});
  // Now the server did mute her, so the callback has to come; 2 is the number of the microphone as
  // a source.
  EXPECT_TRUE(waitFor([&] { return anna.log.ends_with("muted2 "); })) << anna.log;
  EXPECT_TRUE(waitFor([&] { return anna.room->participants()[0]->find(Source::microphone)->muted; }));
  server.act("member/remove", {{"user", anna.seat.identity}});
  EXPECT_TRUE(waitFor([&] { return anna.log.ends_with("ended2 "); })) << anna.log;
}

TEST(Room, ASilentServerIsWaitedForButNotToJoin) {
  PracticeServer server;
  Client anna("anna-anna"), ben("ben-ben-ben"), late("late-late"), hasty("hasty-hasty");
  // The seats are fetched beforehand, so that only connecting meets the silence.
  late.seat = seatFor(server, late.name);
  hasty.seat = seatFor(server, hasty.name);
  anna.join(server);
  ben.join(server);
  anna.turnOn();
  await(anna.room->publish(Source::microphone, anna.microphone.track()));
  ben.follow(anna, Source::microphone);
  ASSERT_TRUE(ben.hears());

  server.act("media/silence", {{"seconds", 10}});
  const auto start = std::chrono::steady_clock::now();
  const auto seconds = [&] { return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); };
  // Starts to connect without waiting for it, so the disconnect below comes in the middle of
  // joining.
  const auto joining = app::start(hasty.room->connect(hasty.seat.url, hasty.seat.token));
  await(hasty.room->disconnect());
  EXPECT_LT(seconds(), 2.3);
  // Whoever waits for the connection gets an error when it is given up, and doesn't hang.
  EXPECT_THROW(await(joining), media::RoomError);
  EXPECT_THROW(await(late.room->connect(late.seat.url, late.seat.token)), media::RoomError);
  // Joining gave up by itself before the ten seconds of silence were over.
  EXPECT_LT(seconds(), 10);
  ASSERT_TRUE(waitFor([&] { return seconds() > 10; }));
  EXPECT_TRUE(ben.hears());
  EXPECT_TRUE(anna.room->isConnected());
  // Those who were inside already sit the silence out on the same connection, without
  // reconnecting.
  EXPECT_EQ(anna.log, "");
  for (const auto& who : ben.room->participants())
    EXPECT_NE(who->identity, hasty.seat.identity) << "left while joining";
}

TEST(Room, WhoLeavesWhileReconnectingDoesNotComeBack) {
  PracticeServer server;
  Client anna("anna-anna");
  anna.join(server);
  // Away for much longer than the test lasts, so Anna can't be back before she leaves.
  server.act("media/restart", {{"seconds", 600}});
  ASSERT_TRUE(waitFor([&] { return anna.log.contains("reconnecting"); }));
  const auto start = std::chrono::steady_clock::now();
  await(anna.room->disconnect());
  EXPECT_LT(std::chrono::steady_clock::now() - start, 2300ms);
  server.act("media/restart");  // it is back
  // Time for an attempt that was left over to succeed. Below, Ben may see only himself and the one
  // who is always there; Anna would be the third.
  letPass(4s);
  Client ben("ben-ben-ben");
  ben.join(server);
  EXPECT_EQ(ben.room->participants().size(), 2u);
}

/// Passes connections on to where they want to go, as a company's proxy does.
class Proxy {
 public:
  Proxy() {
    isSlow = false;
    port_ = g_socket_listener_add_any_inet_port(G_SOCKET_LISTENER(service_), nullptr, nullptr);
    // The handler gets no pointer to this object and uses static counters only, since one of its
    // threads may still run after the proxy is gone.
    g_signal_connect(service_, "run", G_CALLBACK(passOn), nullptr);
  }
  ~Proxy() {
    g_socket_service_stop(service_);
    g_object_unref(service_);
  }
  std::string address() const { return "http://127.0.0.1:" + std::to_string(port_); }

  // Of all proxies: who waits for a slow one may outlive it.
  static inline std::atomic<int> asked = 0, passed = 0;
  static inline std::atomic<bool> isSlow = false;  // with all but tunnels

 private:
  static gboolean passOn(GSocketService*, GSocketConnection* client) {  // on a thread of its own
    // One byte less than the buffer is read, so the text stays terminated; the 255 in the patterns
    // does the same for the target.
    char request[4096] = {}, target[256] = {};
    GIOStream* const near = G_IO_STREAM(client);
    g_input_stream_read(g_io_stream_get_input_stream(near), request, sizeof request - 1, nullptr, nullptr);
    const bool isTunnel = std::sscanf(request, "CONNECT %255s", target) == 1;
    if (!isTunnel && std::sscanf(request, "GET http://%255[^/]", target) != 1) return TRUE;
    // Counts each request that was understood, while passed counts only those whose target could
    // be reached. A server that is away raises the first alone.
    ++asked;
    if (isSlow && !isTunnel) std::this_thread::sleep_for(3s);
    g_autoptr(GSocketClient) dialer = g_socket_client_new();
    // http_proxy points to this proxy and holds for the whole process, so the dialer would
    // otherwise call itself.
    g_socket_client_set_enable_proxy(dialer, FALSE);
    g_autoptr(GSocketConnection) server = g_socket_client_connect_to_host(dialer, target, 0, nullptr, nullptr);
    if (!server) return TRUE;
    ++passed;
    // A tunnel is confirmed to the client, who then speaks to the server directly. For a plain
    // request the proxy has read the beginning already and has to hand it on.
    const std::string first = isTunnel ? "HTTP/1.1 200 OK\r\n\r\n" : request;
    g_output_stream_write_all(g_io_stream_get_output_stream(isTunnel ? near : G_IO_STREAM(server)), first.data(),
                              first.size(), nullptr, nullptr, nullptr);
    const auto copy = [](GIOStream* from, GIOStream* to) {
      g_output_stream_splice(g_io_stream_get_output_stream(to), g_io_stream_get_input_stream(from),
                             G_OUTPUT_STREAM_SPLICE_NONE, nullptr, nullptr);
      // When one direction ends, both connections are shut down both ways. That also ends the
      // copying in the other direction, and the join below returns.
      for (auto* end : {from, to})
        g_socket_shutdown(g_socket_connection_get_socket(G_SOCKET_CONNECTION(end)), TRUE, TRUE, nullptr);
    };
    std::thread back(copy, G_IO_STREAM(server), near);
    copy(near, G_IO_STREAM(server));
    back.join();
    return TRUE;
  }

  GSocketService* const service_ = g_threaded_socket_service_new(10);
  int port_ = 0;
};

TEST(Room, IsJoinedThroughTheProxyOfTheDesktopUnlessThatHasAnException) {
  PracticeServer server;
  Client anna("anna-anna"), ben("ben-ben-ben");
  for (auto* client : {&anna, &ben}) client->seat = seatFor(server, client->name);
  Proxy proxy;
  // Set only after the seats were fetched, so those requests can't be counted as passed.
  g_setenv("http_proxy", proxy.address().c_str(), TRUE);
  await(anna.room->connect(anna.seat.url, anna.seat.token));
  // Sets the counter back as well, so the check for Ben starts at 0.
  EXPECT_GT(proxy.passed.exchange(0), 0);
  g_setenv("no_proxy", "127.0.0.1", TRUE);
  await(ben.room->connect(ben.seat.url, ben.seat.token));
  EXPECT_EQ(proxy.passed, 0);
  // The variables belong to the process and would send the rooms of later tests to a proxy that is
  // gone.
  for (const char* name : {"http_proxy", "no_proxy"}) g_unsetenv(name);
  await(anna.room->disconnect());
}

TEST(Room, KnocksMoreAndMoreSeldomAtAServerThatIsAwayAndTriesOneThatIsSlow) {
  PracticeServer server;
  Client anna("anna-anna");
  Proxy proxy;
  g_setenv("http_proxy", proxy.address().c_str(), TRUE);
  g_setenv("no_proxy", server.page().substr(7).c_str(), TRUE);
  anna.join(server);
  proxy.asked = 0;
  server.act("media/restart", {{"seconds", 6}});
  EXPECT_TRUE(waitFor([&] { return anna.log.ends_with("reconnected "); }, 15s)) << anna.log;
  // With pauses that grow, six seconds allow fewer than 16 requests; knocking at a steady short
  // interval would exceed that.
  EXPECT_LT(proxy.asked, 16);
  proxy.isSlow = true;
  // The log already ends with "reconnected " from the first round, so the next wait would be over
  // at once.
  anna.log.clear();
  server.act("media/restart");
  EXPECT_TRUE(waitFor([&] { return anna.log.ends_with("reconnected "); }, 20s)) << anna.log;
  for (const char* name : {"http_proxy", "no_proxy"}) g_unsetenv(name);
  await(anna.room->disconnect());
}

TEST(Room, SaysWhyOneIsNotLetInButNotTheToken) {
  PracticeServer server;
  Client anna("anna-anna");
  anna.seat = seatFor(server, anna.name);
  app::keepSecretsOutOfTheLog();
  testing::internal::CaptureStderr();
  // One letter more makes the token invalid but leaves the rest of it readable, so a log that
  // repeats it would show.
  EXPECT_THROW(await(anna.room->connect(anna.seat.url, anna.seat.token + "x")), media::RoomError);
  const std::string said = testing::internal::GetCapturedStderr();
  EXPECT_TRUE(said.contains("invalid token: ***, error: ")) << said;
  // Such tokens begin with these letters, so not even the start of one may be in the log.
  EXPECT_FALSE(said.contains("eyJ"));
}

/// From now on the connections that there are hear nothing, as after a change from one network to another, but what
/// they say is acknowledged. New ones work.
void changeNetwork() {
  // A filter returns how many bytes of a packet to keep; with 0 the socket never sees it.
  sock_filter nothing[] = {BPF_STMT(BPF_RET, 0)};
  // Lets through only segments that have the ACK flag alone and carry no data. The upper half of
  // byte 12 counts words of four bytes: 0x80 gives 8 and then 32, and a segment of just 32 bytes
  // is nothing but a header. Others are dropped.
  sock_filter acknowledgements[] = {
      BPF_STMT(BPF_LD | BPF_B | BPF_ABS, 13),  // flags
      BPF_JUMP(BPF_JMP | BPF_JEQ, 0x10, 0, 7),
      BPF_STMT(BPF_LD | BPF_B | BPF_ABS, 12),  // length of the header, in its upper half
      BPF_STMT(BPF_ALU | BPF_RSH, 4),
      BPF_STMT(BPF_ALU | BPF_LSH, 2),
      BPF_STMT(BPF_MISC | BPF_TAX, 0),
      BPF_STMT(BPF_LD | BPF_W | BPF_LEN, 0),
      BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_X, 0, 0, 1),
      BPF_STMT(BPF_RET, ~0u),
      BPF_STMT(BPF_RET, 0),
  };
  const sock_fprog udp{.len = std::size(nothing), .filter = nothing},
      tcp{.len = std::size(acknowledgements), .filter = acknowledgements};
  // Goes through the descriptors that are open now, so sockets made later have no filter and work.
  for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd")) {
    const int descriptor = std::stoi(file.path().filename());
    int protocol = 0;
    socklen_t size = sizeof protocol;
    // Fails for files and pipes, which are skipped.
    if (getsockopt(descriptor, SOL_SOCKET, SO_PROTOCOL, &protocol, &size)) continue;
    if (protocol == IPPROTO_UDP) setsockopt(descriptor, SOL_SOCKET, SO_ATTACH_FILTER, &udp, sizeof udp);
    if (protocol == IPPROTO_TCP) setsockopt(descriptor, SOL_SOCKET, SO_ATTACH_FILTER, &tcp, sizeof tcp);
  }
}

/// The threads of this process that send or receive pictures.
std::vector<std::string> pictureThreads() {
  std::vector<std::string> found;
  for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task")) {
    std::ifstream file(thread.path() / "comm");
    std::string name;
    std::getline(file, name);
    // Linux keeps only 15 characters of a thread's name, which is why the last one breaks off.
    if (name == "EncoderQueue" || name == "DecodingQueue" || name == "IncomingVideoSt") found.push_back(name);
  }
  return found;
}

TEST_F(RoomOfTwo, TheMeetingGoesOnInAnotherNetwork) {
  ben.follow(anna, Source::camera);
  changeNetwork();
  const auto isBack = [](const Client& client) { return client.log.ends_with("reconnected "); };
  // It takes a while until a client notices that nothing comes any more, hence the long limit.
  EXPECT_TRUE(waitFor([&] { return isBack(anna) && isBack(ben); }, 40s)) << anna.log << "- " << ben.log;
  ben.pictures = 0;
  // Asks again on each poll, because after reconnecting Anna's camera may be another publication
  // with another track.
  EXPECT_TRUE(waitFor([&] { return ben.receives(anna, Source::camera) && ben.pictures > 5; }));
}

TEST_F(RoomOfTwo, WhoLeavesWhileReconnectingKeepsNothing) {
  ben.follow(anna, Source::camera);
  // Shows that the threads can be found by these names, without which the empty list at the end
  // would prove nothing.
  EXPECT_GE(pictureThreads().size(), 3u);
  changeNetwork();
  ASSERT_TRUE(waitFor([&] { return anna.log.contains("reconnecting") && ben.log.contains("reconnecting"); }, 40s));
  await(anna.room->disconnect());
  await(ben.room->disconnect());
  // Nobody comes back, least of all to take the place of who joins again at once.
  Client again("anna-anna");
  again.join(server);
  EXPECT_TRUE(waitFor([&] { return again.room->participants().size() == 2; }, 40s));  // with the one the server plays
  letPass(5s);
  // Five seconds later there is still nobody but the new client and the one whom the server plays.
  // Her empty log shows that no old connection pushed her out.
  EXPECT_EQ(again.room->participants().size(), 2u);
  EXPECT_EQ(again.log, "");
  await(again.room->disconnect());
  // Anna and Ben still exist as objects here, so leaving alone has to end their threads. These
  // finish in their own time, hence the wait.
  EXPECT_TRUE(waitFor([&] { return pictureThreads().empty(); })) << testing::PrintToString(pictureThreads());
}

}  // namespace
