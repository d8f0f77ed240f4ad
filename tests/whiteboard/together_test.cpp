// What people do on one board at a time, and that all boards become the same.
#include <random>

#include "whiteboard/sketcher.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// Anna and Ben are there from the start; `carla` stays null until letCarlaJoin(). Helpers that
// touch all three have to allow for that or be called after it.
class TogetherOnTheWhiteboard : public testing::Test {
 protected:
  void SetUp() override {
    server.act("account", {{"username", "carla"}, {"firstName", "Carla"}, {"lastName", "Nunes"}});
    ben = std::make_unique<Sketcher>(server, "ben");
    anna = std::make_unique<Sketcher>(server, "anna");
  }
  // Each person leaves the room before their objects go. The pointers may be null, for somebody
  // who never came or whom a test has already removed. The server is a member and outlives this
  // body.
  ~TogetherOnTheWhiteboard() override {
    for (auto* each : {&anna, &ben, &carla}) {
      if (*each) await((*each)->room->disconnect());
      each->reset();
    }
    releaseKept();
  }
  // Ben opens as the host, and everybody present has to hear of it. A failed assertion ends only
  // this function, not the test that called it.
  void open() const {
    ASSERT_TRUE(ben->board->open());
    for (const auto* each : {&anna, &ben, &carla})
      ASSERT_TRUE(!*each || waitFor([&] { return (*each)->board->state().isOpen(); }));
  }
  void letCarlaJoin() { carla = std::make_unique<Sketcher>(server, "carla"); }
  /// So long after all are connected again, for which the media client takes its time.
  bool allSeeTheSame(std::chrono::seconds limit = 5s) const {
    // Dereferences all three people, so Carla must have joined. The check also acts: at each look,
    // whoever is in the error phase is sent back to the meeting.
    const auto isBack = [](const auto& one) {
      // The media client tries ten times, which may be over before the network is back. Then, as the page does:
      if (one->room->state().phase == RoomState::Phase::error) spawn(one->room->reconnectToLastMeeting());
      return one->room->state().phase == RoomState::Phase::connected && one->channel->state().isConnected();
    };
    EXPECT_TRUE(waitFor([&] { return isBack(anna) && isBack(ben) && isBack(carla); }, 60s));
    // The limit starts only here, when all are connected, so it measures how long the boards take
    // to agree and not how long the network was away.
    const bool same = waitFor([&] { return anna->marks() == ben->marks() && ben->marks() == carla->marks(); }, limit);
    if (!same) EXPECT_EQ(anna->marks(), ben->marks());
    if (!same) EXPECT_EQ(ben->marks(), carla->marks());
    return same;
  }
  /// By the service.
  std::vector<WhiteboardSummary> kept() const {
    return await(WhiteboardRemoteDatasource(ben->device.client).listBoards("stand-up")).value();
  }

  PracticeServer server;
  std::unique_ptr<Sketcher> anna, ben, carla;
};

// Anna's 40, Ben's 5 less the one undone, and Carla's 1 make 40 + 4 + 1 = 45, on the boards and in
// the store.
TEST_F(TogetherOnTheWhiteboard, WhoComesLateSeesAllAndLosesNothingOfIt) {
  open();
  for (int i = 0; i < 40; ++i) anna->draw({i / 50., .1}, {i / 50., .3});
  for (int i = 0; i < 5; ++i) ben->draw({i / 50., .5}, {i / 50., .7});
  ben->hand->undo();
  EXPECT_TRUE(waitFor([&] { return server.count("POST /meetings/{m}/whiteboards/{board}/snapshot") > 0; }));

  // Carla's first two reads of the stored board fail, so she may draw and store before she knows
  // the earlier marks. Her store must not replace them with her single one.
  server.act("rest/fail", {{"call", "GET /meetings/{m}/whiteboards/{board}/live"}, {"times", 2}});
  letCarlaJoin();
  ASSERT_TRUE(waitFor([&] { return carla->board->state().isOpen(); }));
  carla->draw({.1, .9}, {.9, .9});
  await(carla->board->store());  // adds to what is there, as soon as she can read it
  EXPECT_TRUE(carla->comesToSee(45));
  EXPECT_TRUE(anna->comesToSee(45));
  EXPECT_TRUE(waitFor([&] { return kept().at(0).opCount == 45; }));
}

TEST_F(TogetherOnTheWhiteboard, IsStoredWhenItClosesRightAfterAStroke) {
  open();
  anna->draw({.1, .1}, {.5, .5});
  ASSERT_TRUE(ben->comesToSee(1));
  // No pause between the stroke and the closing: what close() waits for has to include the store,
  // since the list is read soon after.
  EXPECT_TRUE(await(ben->board->close()));
  ASSERT_TRUE(waitFor([&] { return !anna->board->state().isOpen(); }));
  const auto boards = kept();
  ASSERT_EQ(boards.size(), 1u);
  EXPECT_EQ(boards[0].opCount, 1);
  EXPECT_TRUE(boards[0].hasImage);

  open();  // another one
  EXPECT_TRUE(anna->marks().empty());
  anna->draw({.1, .1}, {.5, .5});
  EXPECT_TRUE(ben->comesToSee(1));
  // No endStroke() here. The stroke still under the pen has to count, so the second board ends
  // with 1 + 1 = 2. It is looked up at index 0, hence the newest board has to be listed first.
  anna->hand->beginStroke({.1, .9}), anna->hand->extendStroke({.5, .9});
  EXPECT_TRUE(await(ben->board->close()));
  EXPECT_TRUE(waitFor([&] { return kept()[0].opCount == 2; })) << "also what was still being drawn";
}

TEST_F(TogetherOnTheWhiteboard, IsStoredOnceMoreAfterSomebodyElseHasReplacedIt) {
  open();
  for (int i = 0; i < 30; ++i) anna->draw({i / 50., .1}, {i / 50., .3});  // so many are stored at once
  ASSERT_TRUE(waitFor([&] { return !kept().empty() && kept()[0].opCount == 30; }));
  const MeetingPass pass{.meetingId = "stand-up", .chatToken = ben->room->state().token->chatToken.value_or("")};
  WhiteboardRemoteDatasource service(ben->device.client);
  // Puts an empty snapshot in the place of the 30 marks under the same board id. Nobody draws
  // afterwards, so the clients have to notice the change by themselves and store again.
  ASSERT_TRUE(await(service.uploadSnapshot(pass, ben->board->state().session->boardUuid, {.board = "{}"})));
  EXPECT_TRUE(waitFor([&] { return kept()[0].opCount == 30; }, 30s));
}

TEST_F(TogetherOnTheWhiteboard, KeepsWhatWasDrawnByWhoNeverComesBack) {
  open();
  for (int i = 0; i < 3; ++i) anna->draw({i / 50., .1}, {i / 50., .3});
  ASSERT_TRUE(ben->comesToSee(3));
  const char* store = "POST /meetings/{m}/whiteboards/{board}/snapshot";
  // Refuses the store that Anna's client tries as it goes. Waiting for a count of 1 below makes
  // sure that the refusal was used up by her and not by Ben.
  server.act("rest/fail", {{"call", store}, {"status", 403}});  // as if her computer had lost its power
  anna.reset();
  ASSERT_TRUE(waitFor([&] { return server.count(store) == 1; }));
  // One failed read on top, which Ben's client has to get over before it stores the three strokes.
  server.act("rest/fail", {{"call", "GET /meetings/{m}/whiteboards/{board}/live"}});
  EXPECT_TRUE(waitFor([&] { return !kept().empty() && kept()[0].opCount == 3; }, 30s)) << "Ben's client does it";
  // With Anna gone, her strokes have to reach a latecomer all the same.
  letCarlaJoin();
  EXPECT_TRUE(carla->comesToSee(3));
}

TEST_F(TogetherOnTheWhiteboard, ObeysHostsAlsoWhereTheirWordComesLate) {
  open();
  // Begun and left open on purpose: losing the permission has to remove the stroke under the pen,
  // and the draw() after it must leave nothing either.
  anna->hand->beginStroke({.1, .1});
  anna->hand->extendStroke({.5, .5});
  EXPECT_TRUE(ben->board->setAllowAllDraw(false));
  ASSERT_TRUE(waitFor([&] { return !anna->board->state().canDraw(); }));
  EXPECT_FALSE(anna->hand->localStroke->state());
  anna->draw({.1, .1}, {.5, .5});
  EXPECT_TRUE(anna->marks().empty());

  EXPECT_TRUE(ben->board->setAllowAllDraw(true));
  ASSERT_TRUE(waitFor([&] { return anna->board->state().canDraw(); }));
  // Cuts only the realtime channel, which brings the host's word; the room stays connected. So
  // Anna can still draw and send after Ben has forbidden it.
  server.act("realtime/drop", {{"user", "anna"}, {"seconds", 15}});
  ASSERT_TRUE(waitFor([&] { return !anna->channel->state().isConnected(); }));
  EXPECT_TRUE(ben->board->setAllowAllDraw(false));
  ASSERT_TRUE(waitFor([&] { return !ben->board->state().allowsAll(); }));
  letPass(2100ms);  // what was on its way
  anna->draw({.1, .1}, {.5, .5});
  // Her own client still believes that she may draw and shows the mark. It has to vanish when she
  // learns better, and Ben must never have taken it.
  EXPECT_TRUE(anna->comesToSee(1));
  EXPECT_TRUE(anna->comesToSee(0, 30s)) << "what others will never see stays on its author's board";
  EXPECT_TRUE(ben->marks().empty());
}

TEST_F(TogetherOnTheWhiteboard, IsClearedByTwoHostsAtOnce) {
  server.act("member/co-host", {{"user", "anna"}});
  // Her client has to know that she is a host now, or its clear() could be turned down below.
  ASSERT_TRUE(waitFor([&] { return anna->board->state().isModerator; }));
  letCarlaJoin();
  open();
  for (Sketcher* each : {anna.get(), ben.get(), carla.get()}) each->draw({.1, .1}, {.5, .5});
  ASSERT_TRUE(anna->comesToSee(3) && ben->comesToSee(3) && carla->comesToSee(3));
  EXPECT_TRUE(anna->board->clear() && ben->board->clear());
  EXPECT_TRUE(anna->comesToSee(0) && ben->comesToSee(0) && carla->comesToSee(0));
  // Drawn after both clears. Neither of the two may take these marks away when it arrives late or
  // a second time.
  for (Sketcher* each : {anna.get(), ben.get(), carla.get()}) each->draw({.1, .1}, {.5, .5});
  EXPECT_TRUE(anna->comesToSee(3) && ben->comesToSee(3) && carla->comesToSee(3));
}

TEST_F(TogetherOnTheWhiteboard, StaysOnTheBoardsOfClientsThatTakeEveryClearAtItsWord) {
  // Plays a simpler client, which empties its board at every clear. The entry in the set makes it
  // possible to see that the first clear has come: only then is the set empty.
  std::set<std::string> theirs{"until the clear has come"};
  std::size_t packets = 0;
  WbChunkAssembler assembler;
  const auto reading = anna->room->onData(kWbTopic, [&](const media::DataPacket& packet) {
    // Yields an operation only when its packets are complete, so the lines below have to allow for
    // none.
    const auto op = assembler.feed(packet.data, packet.sender);
    if (op && op->as<WbClear>()) theirs.clear();
    if (op && op->isMark()) theirs.insert(op->id);
    if (op && op->as<WbText>()) ++packets;
  });
  open();
  EXPECT_TRUE(ben->board->clear());
  ASSERT_TRUE(waitFor([&] { return theirs.empty(); }));  // a mark's quick copy could overtake it
  ben->hand->addText("Ideas", {.1, .1});
  ASSERT_TRUE(anna->comesToSee(1));
  anna->draw({.1, .5}, {.5, .5});
  // Added by hand, because this listener hears what others send and not Anna's own mark.
  theirs.insert(anna->board->ownLatest()->id);
  ASSERT_TRUE(ben->comesToSee(2));

  server.act("member/drop", {{"user", "ben"}});
  // The text goes out as a quick copy and a second one, so a third packet shows that Ben has begun
  // to repeat. Had he repeated the clear as well, Anna's mark would be missing from `theirs`.
  ASSERT_TRUE(waitFor([&] { return packets > 2; }, 60s)) << "back again, he repeats what he did";
  EXPECT_EQ(theirs, ben->marks());
}

TEST_F(TogetherOnTheWhiteboard, BeginsEmptyAlsoWhereTheHostsClientBeginsEachAtEpochZero) {
  // Announces a session as another client would, past Ben's own controller, and waits until Anna's
  // board has followed. An empty session closes the board.
  const auto tell = [&](const WhiteboardSession& session) {
    ben->channel->send("/app/meeting/stand-up/whiteboard",
                       ValueMap{{"type", "WHITEBOARD"}, {"session", session.toJson()}});
    ASSERT_TRUE(waitFor([&] { return anna->board->state().isOpen() == session.isOpen(); }));
  };
  const auto draw = [&](const std::string& id) {
    bool came = false;
    // Looks for the id in the raw packet, so it notices the arrival even of a mark that the board
    // refuses. The listener lasts only for this one call.
    const auto reading = anna->room->onData(kWbTopic, [&](const auto& packet) { came |= packet.data.contains(id); });
    ben->room->sendData(kWbTopic, wbPacketsOf({.id = id, .what = WbShape()}).at(0), true);
    ASSERT_TRUE(waitFor([&] { return came; }));
  };
  tell({.boardUuid = "first", .state = "open"});
  draw("old");
  tell({});
  // Sent while no board is open: it must not wait and turn up on the second one.
  draw("late");
  tell({.boardUuid = "second", .state = "open"});
  draw("old");  // the second copy of each mark may take a second longer
  draw("new");
  // "old" came again after the second board had opened and "late" came between the two; neither
  // may show, although both boards have the same epoch.
  EXPECT_EQ(anna->marks(), std::set<std::string>{"new"});
}

TEST_F(TogetherOnTheWhiteboard, GetsNothingOfTheBoardBeforeFromWhoWasAway) {
  const auto show = [&](const char* board) {  // as other clients do, with epoch 0
    const WhiteboardSession session{.boardUuid = board, .state = "open"};
    ben->channel->send("/app/meeting/stand-up/whiteboard",
                       ValueMap{{"type", "WHITEBOARD"}, {"session", session.toJson()}});
  };
  const auto isAt = [](const auto& one, const char* board) {
    return waitFor([&] { return one->board->state().isOpen() && one->board->state().session->boardUuid == board; });
  };
  show("first");
  ASSERT_TRUE(isAt(anna, "first") && isAt(ben, "first"));
  anna->draw({.1, .1}, {.5, .1});
  ASSERT_TRUE(ben->comesToSee(1));
  letPass(200ms);  // for its second copy

  // Far longer than the test needs, so that Anna does not hear of the second board and still holds
  // the first one with its mark.
  server.act("realtime/drop", {{"user", "anna"}, {"seconds", 600}});
  ASSERT_TRUE(waitFor([&] { return !anna->channel->state().isConnected(); }));
  show("second");
  ASSERT_TRUE(isAt(ben, "second"));
  // Losing the room makes her client reconnect, the moment at which it could send its old mark
  // again. Ben is on the second board by then and must not take it.
  server.act("member/drop", {{"user", "anna"}});
  ASSERT_TRUE(waitFor([&] { return anna->room->state().phase == RoomState::Phase::reconnecting; }));
  ASSERT_TRUE(waitFor([&] { return anna->room->state().phase == RoomState::Phase::connected; }));
  // Expected to run out: for the whole three seconds nothing may appear on Ben's board.
  EXPECT_FALSE(waitFor([&] { return !ben->marks().empty(); }, 3s));

  server.act("realtime/drop", {{"user", "dan"}});  // who has no connection: the others may come again
  ASSERT_TRUE(isAt(anna, "second"));
  anna->draw({.1, .5}, {.5, .5});
  EXPECT_TRUE(waitFor([&] { return ben->marks() == std::set{anna->board->ownLatest()->id}; }));
}

TEST_F(TogetherOnTheWhiteboard, KeepsWhatIsUnderThePenWhenTheTimeIsUp) {
  open();
  anna->hand->beginStroke({.1, .1});
  // The pen moves to x 0.25, 0.33, 0.5 and 1 while the seconds run down, and is never lifted.
  for (const int left : {4, 3, 2, 1}) {
    anna->hand->extendStroke({1. / left, .1});
    anna->board->setSecondsLeft(left);
  }
  ASSERT_FALSE(anna->marks().empty());
  EXPECT_EQ(anna->board->ownLatest()->as<WbStroke>()->points.back().x, 1) << "the pen goes on";
  // Compared with Anna's own number of marks and not with a fixed one, since a stroke that is kept
  // early and then goes on may become several marks.
  EXPECT_TRUE(waitFor([&] { return !kept().empty() && kept()[0].opCount == std::int64_t(anna->marks().size()); }));
}

TEST_F(TogetherOnTheWhiteboard, IsStoredInTimeHoweverMuchIsDoneInTheLastSeconds) {
  open();
  for (int i = 0; i < 40; ++i) anna->draw({i / 50., .1}, {i / 50., .3});
  // All 40 have to be in the store first; only then does a count of 0 prove that the erasing was
  // stored as well.
  ASSERT_TRUE(waitFor([&] { return !kept().empty() && kept()[0].opCount == 40; }));
  const auto reads = [&] { return server.count("GET /meetings/{m}/whiteboards/{board}/live"); };
  const auto before = reads();
  anna->board->setSecondsLeft(5);
  // Each touches one stroke: number i runs at x = i / 50 from 0.1 to 0.3, and the eraser is set
  // down on it at 0.2.
  for (int i = 0; i < 40; ++i) anna->erase({i / 50., .2}, {i / 50., .2});
  EXPECT_TRUE(waitFor([&] { return kept()[0].opCount == 0; }, 5s));
  EXPECT_LT(reads(), before + 10) << "each is the whole board";
}

TEST_F(TogetherOnTheWhiteboard, IsOverWhereTheServiceTellsOfNone) {
  const WhiteboardSession former{.boardUuid = "former", .state = "open"};
  // Only Anna is told of this board, and the service itself knows nothing of it. When her channel
  // comes back after the drop, the service's answer has to outweigh what she was told.
  server.act("realtime/publish", {{"destination", "/topic/meeting/stand-up"},
                                  {"body", ValueMap{{"type", "WHITEBOARD"}, {"session", former.toJson()}}},
                                  {"user", "anna"}});
  ASSERT_TRUE(waitFor([&] { return anna->board->state().isOpen(); }));
  server.act("realtime/drop", {{"user", "anna"}});
  EXPECT_TRUE(waitFor([&] { return !anna->board->state().isOpen(); }));

  int questions = 0;
  // Counts the packets in which "again" occurs. A board that has just been opened has to do
  // without them.
  const auto asked =
      ben->room->onData(kWbTopic, [&](const auto& packet) { questions += packet.data.contains("again"); });
  open();
  anna->draw({.1, .1}, {.5, .5});
  EXPECT_TRUE(ben->comesToSee(1));
  EXPECT_EQ(questions, 0) << "nobody has missed anything";
}

TEST_F(TogetherOnTheWhiteboard, IsSeenByAllHoweverFarOneGoes) {
  open();
  constexpr ui::Size kSize{1600, 900};
  // Pans a million pixels each way and zooms out, then goes from the screen to the board and back.
  // The end of the stroke has to return to (1600, 0) within a pixel.
  const WbViewport far = WbViewport().pannedBy({-1e6, 1e6}, kSize).zoomedAt({0, 900}, kSize, .1);
  anna->draw(far.toBoard({1500, 0}, kSize), far.toBoard({1600, 0}, kSize));
  const WbPoint end = anna->board->ownLatest()->as<WbStroke>()->points.back();
  EXPECT_NEAR(far.toScreen(end, kSize).x, 1600, 1) << "the ink is under the pen";
  EXPECT_NEAR(far.toScreen(end, kSize).y, 0, 1);
  // A pen that is down may leave the canvas.
  anna->draw({0, 0}, {500, -500});
  anna->draw({500, 0}, {500, 0});
  anna->hand->addShape(WbShapeKind::line, {-500, 0}, {0, 500});
  anna->hand->addText("Far", {500, 500});
  // The far stroke, the one that leaves the canvas, the dot, the line and the text: 5 marks.
  EXPECT_TRUE(ben->comesToSee(5));
}

TEST_F(TogetherOnTheWhiteboard, KeepsTheInkOfHostsWhoHaveLeft) {
  server.act("member/co-host", {{"user", "anna"}});
  ASSERT_TRUE(waitFor([&] { return anna->board->state().isModerator; }));
  letCarlaJoin();
  open();
  for (int i = 0; i < 200; ++i) carla->draw({i / 200., .1}, {i / 200., .3});
  anna->draw({.1, .9}, {.9, .9});
  ASSERT_TRUE(ben->comesToSee(201) && anna->comesToSee(201) && carla->comesToSee(201));
  // Carla's stroke number 20 lies at x 20 / 200 = 0.1, right under this eraser. Carla's own way
  // below crosses Anna's line at (0.5, 0.9), which has to stay.
  anna->erase({.1, .1}, {.1, .3});  // hosts erase anything
  carla->erase({.5, .8}, {.5, 1});  // others only what is theirs
  ASSERT_TRUE(waitFor([&] { return carla->marks().size() < 201; }));
  await(anna->room->disconnect());
  // Ben must have noticed that Anna is gone before he clears: her line has to count as a host's
  // although she is no longer among the participants.
  ASSERT_TRUE(waitFor([&] { return ben->room->state().participants.size() == 3; }));  // with Mira
  ben->board->clearParticipantInk();
  EXPECT_TRUE(ben->comesToSee(1) && carla->comesToSee(1));
}

TEST_F(TogetherOnTheWhiteboard, IsTheSameForAllFiveSecondsAfterALoss) {
  letCarlaJoin();
  open();
  server.act("member/drop", {{"user", "anna"}, {"seconds", 8}});
  server.act("realtime/drop", {{"user", "carla"}, {"seconds", 8}});
  // 16 rounds of half a second last about as long as the 8 seconds of both losses, so the drawing,
  // undoing and erasing happen while two of the three are cut off in different ways.
  for (int i = 0; i < 16; ++i) {
    for (Sketcher* each : {anna.get(), ben.get(), carla.get()}) {
      each->draw({i / 20., .1}, {i / 20., .5});
      if (i % 4 == 3) each->hand->undo();
      if (i % 8 == 7) each->erase({0, .3}, {.2, .3});
    }
    letPass(500ms);
  }
  EXPECT_TRUE(allSeeTheSame());
  // Three empty boards would be the same too. Of 48 strokes at most 12 are undone, and the eraser
  // reaches only those up to about x 0.2, so plenty must be left.
  EXPECT_GT(anna->marks().size(), 10u);
}

// Another walk: --gtest_random_seed=N
TEST_F(TogetherOnTheWhiteboard, IsTheSameForAllInTheEndWhateverHappensOnTheWay) {
  letCarlaJoin();
  open();
  std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
  // From 0 to count - 1; `count` is a divisor and must not be 0.
  const auto pick = [&](int count) { return int(random() % unsigned(count)); };
  const auto place = [&] { return WbPoint{pick(1000) / 1000., pick(1000) / 1000.}; };
  const std::pair<Sketcher*, const char*> all[] = {{anna.get(), "anna"}, {ben.get(), "ben"}, {carla.get(), "carla"}};
  for (int step = 0; step < 300; ++step) {
    const auto& [person, name] = all[pick(3)];
    const int what = pick(100);
    // Of 100 numbers 60 draw, 15 erase, 15 undo, 2 clear, 3 drop the channel and 3 the room; 98
    // and 99 only let time pass.
    if (what < 60) {
      person->draw(place(), place());
    } else if (what < 75) {
      person->erase(place(), place());
    } else if (what < 90) {
      person->hand->undo();
    } else if (what < 92) {
      person->board->clear();
    } else if (what < 95) {
      server.act("realtime/drop", {{"user", name}, {"seconds", pick(10) / 10.}});
    } else if (what < 98) {
      // Up to 0.9 seconds, while the walk goes on, so losses can overlap. About one in three also
      // carries "forget".
      server.act("member/drop", {{"user", name}, {"seconds", pick(10) / 10.}, {"forget", pick(3) == 0}});
    }
    letPass(std::chrono::milliseconds(pick(40)));
  }
  EXPECT_TRUE(allSeeTheSame(60s));  // it may notice the last loss only now
}

}  // namespace
}  // namespace app
