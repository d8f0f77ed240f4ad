// What is drawn together, wherever it arrives first: records, packets and boards.
#include <gtest/gtest.h>

#include <random>

#include "core/utils/json.h"
#include "data/models/whiteboard_live.h"
#include "media/room.h"

namespace app {
namespace {

using namespace std::chrono_literals;

// Takes the type of the member itself, so a stroke, shape, text, erasure or clear can be passed as
// it is and converts to the variant.
WbOp op(const std::string& id, const std::string& by, std::int64_t epoch, decltype(WbOp::what) what) {
  return {id, by, epoch, std::move(what)};
}
WbOp dot(const std::string& id, const std::string& by = "anna", std::int64_t epoch = 0) {
  return op(id, by, epoch, WbStroke{.points = {{0.5, 0.5}}});
}
// The points lie 0.0001 apart, so x survives the rounding to four decimals on the way and a stroke
// that was read can be compared with the one sent. The point with index 200 has x = 0.02.
WbOp line(const std::string& id, std::size_t points) {
  WbStroke stroke;
  for (std::size_t i = 0; i < points; ++i) stroke.points.push_back({static_cast<double>(i) / 10'000, 0.25});
  return op(id, "anna", 0, stroke);
}
std::vector<std::string> idsOn(const WbBoard& board) {
  std::vector<std::string> ids;
  for (const WbMark& mark : board.marks()) ids.push_back(mark->id);
  return ids;
}
using Ids = std::vector<std::string>;

TEST(WhiteboardOps, TravelAsOtherClientsReadThem) {
  // Points travel as one flat list of x and y, rounded to four decimals: 0.123456 becomes 0.1235
  // and -0.00005 becomes -0.0001. The width keeps its digits, and a colour is a plain unsigned
  // number.
  const std::pair<WbOp, const char*> cases[] = {
      {op("a", "anna", 2, WbStroke{0xFF2563EB, 0.0123456, WbStrokeTool::highlighter, {{0.123456, 0.5}, {-0.00005, 2}}}),
       R"({"t": "s", "id": "a", "by": "anna", "ep": 2, "c": 4280640491, "w": 0.0123456, "tl": "highlighter",
           "p": [0.1235, 0.5, -0.0001, 2.0]})"},
      {op("b", "", 0, WbShape{0x80000000, 0.004, WbShapeKind::arrow, {0.1, 0.2}, {0.3, 0.4}}),
       R"({"t": "h", "id": "b", "by": "", "ep": 0, "c": 2147483648, "w": 0.004, "k": "arrow", "a": [0.1, 0.2], "b": [0.3, 0.4]})"},
      {op("c", "", 0, WbText{0xFFFFFFFF, 0.03, {0.1, 0.2}, "Größe"}),
       R"({"t": "x", "id": "c", "by": "", "ep": 0, "c": 4294967295, "sz": 0.03, "at": [0.1, 0.2], "s": "Größe"})"},
      {op("d", "", 0, WbErase{{"a", "b"}}), R"({"t": "e", "id": "d", "by": "", "ep": 0, "ids": ["a", "b"]})"},
      {op("e", "", 3, WbClear()), R"({"t": "c", "id": "e", "by": "", "ep": 3})"},
  };
  for (const auto& [written, text] : cases) {
    EXPECT_EQ(written.toJson(), parseJson(text)) << toJsonText(written.toJson());
    // Compared as JSON and not as an op, since rounding has already cost digits: the text gives
    // back 0.1235, not 0.123456.
    EXPECT_EQ(WbOp::fromJson(*parseJson(text))->toJson(), parseJson(text));
  }
}

TEST(WhiteboardOps, HaveDefaultsForWhatIsMissingAndNoneForWhatIsDamaged) {
  const auto read = [](const std::string& fields) {
    return WbOp::fromJson(*parseJson(R"({"id": "a", )" + fields + "}"));
  };
  // The unknown tool and the null colour give the defaults. Of the three numbers, null counts as 0
  // and the last has no partner, so a single point (0.1, 0) remains.
  EXPECT_EQ(read(R"("t": "s", "tl": "brush", "p": [0.1, null, 0.3], "c": null)"),
            op("a", "", 0, WbStroke{.points = {{0.1, 0}}}));
  EXPECT_EQ(read(R"("t": "h", "k": "star", "a": [1], "b": 7)"), op("a", "", 0, WbShape()));
  // An id that isn't text is left out and the others stay, whereas "ids" that isn't a list at all,
  // further down, spoils the op.
  EXPECT_EQ(read(R"("t": "e", "ids": ["b", 7, "c"])"), op("a", "", 0, WbErase{{"b", "c"}}));

  const auto letters = [](int count, const std::string& letter) {
    std::string text;
    for (int i = 0; i < count; ++i) text += letter;
    return R"("t": "x", "s": ")" + text + '"';
  };
  // The limit of 120 counts letters as a reader sees them. This text has 240 code points in 720
  // bytes and passes, while 121 times "ä" with its 242 bytes doesn't.
  EXPECT_TRUE(read(letters(120, "कि")));  // a letter and its vowel
  for (const std::string& damaged :
       {std::string(R"("t": "z")"), std::string(R"("t": 7)"), std::string(R"("t": "s", "id": "")"),
        std::string(R"("t": "s", "c": "red")"), std::string(R"("t": "s", "c": -1)"),
        std::string(R"("t": "s", "c": -10.5)"), std::string(R"("t": "s", "ep": -1)"),
        std::string(R"("t": "s", "p": [0.1, "x"])"), std::string(R"("t": "s", "p": [0.1, 100.5])"),
        std::string(R"("t": "e", "ids": 7)"), letters(121, "ä")}) {
    EXPECT_FALSE(read(damaged)) << damaged;
  }
}

TEST(WhiteboardBoard, KeepsWhatIsErasedAndClearedAway) {
  WbBoard board;
  EXPECT_TRUE(board.apply(dot("a"), WbRights::own));
  // The result says whether the board has changed, so the same mark arriving a second time gives
  // false.
  EXPECT_FALSE(board.apply(dot("a"), WbRights::own));
  // Ben may erase his own marks only, so Anna's "a" stays. The ids that aren't there yet are
  // remembered together with him: "late" turns out to be Anna's and appears, "bens" is his and
  // never does.
  EXPECT_FALSE(board.apply(op("e", "ben", 0, WbErase{{"a", "late", "bens"}}), WbRights::own));  // not his
  EXPECT_TRUE(board.apply(dot("late"), WbRights::own));
  EXPECT_FALSE(board.apply(dot("bens", "ben"), WbRights::own));
  EXPECT_EQ(idsOn(board), (Ids{"a", "late"}));
  EXPECT_EQ(board.lastBy("anna")->id, "late");
  EXPECT_EQ(board.lastBy("ben"), nullptr);

  // With rights over all marks the erasure also bars "later" in advance, although it is Anna's.
  EXPECT_TRUE(board.apply(op("e", "host", 0, WbErase{{"a", "later"}}), WbRights::all));
  EXPECT_FALSE(board.apply(dot("a"), WbRights::own));
  EXPECT_FALSE(board.apply(dot("later"), WbRights::own));

  // A clear moves the board to its epoch and takes away marks of earlier ones. This mark already
  // has epoch 1, so it stays when the clear to epoch 1 arrives, and "old" with epoch 0 is turned
  // away afterwards.
  EXPECT_TRUE(board.apply(dot("new", "anna", 1), WbRights::own));  // has overtaken the clear
  EXPECT_FALSE(board.apply(op("c", "ben", 1, WbClear()), WbRights::own));
  EXPECT_TRUE(board.apply(op("c", "host", 1, WbClear()), WbRights::all));
  EXPECT_FALSE(board.apply(op("d", "cohost", 1, WbClear()), WbRights::all));  // at the same time
  EXPECT_FALSE(board.apply(dot("old"), WbRights::own));
  EXPECT_EQ(idsOn(board), Ids{"new"});
  // A mark may be ahead of the board, as with epoch 7 below, but not by this much.
  EXPECT_FALSE(board.apply(dot("never to be cleared", "ben", 1'000'000), WbRights::own));
  EXPECT_TRUE(board.apply(dot("ahead", "ben", 7), WbRights::own));
  // The next epoch has to lie beyond that of each mark shown, here 7, or the clear would leave
  // "ahead" standing.
  EXPECT_TRUE(board.apply(op("f", "host", board.nextEpoch(), WbClear()), WbRights::all));
  EXPECT_EQ(idsOn(board), Ids());
}

TEST(WhiteboardBoard, IsStoredWithWhatWasErasedAndReadWithoutWhatIsDamaged) {
  WbBoard board;
  for (const char* id : {"a", "b", "c"}) board.apply(dot(id), WbRights::own);
  board.apply(op("e", "anna", 0, WbErase{{"b"}}), WbRights::own);
  Value json = board.toJson();
  auto& ops = std::get<ValueList>(std::get<ValueMap>(json)["ops"]);
  // The marks "a" and "c" and the erasure of "b". The erased mark itself isn't stored, but its id
  // has to be, or a board that still shows it would never learn of it.
  ASSERT_EQ(ops.size(), 3U);
  // ops refers into json, so this changes what is read below. The two damaged entries come first
  // to show that reading goes on after them.
  ops.insert(ops.begin(), {7, ValueMap{{"id", "x"}, {"t", "s"}, {"p", ValueList{"x", 1}}}});

  WbBoard late;
  late.apply(dot("b"), WbRights::own);
  late.apply(dot("d"), WbRights::own);
  EXPECT_TRUE(late.add(WbBoard::fromJson(json)));
  // Joining takes "b" away and puts the new marks behind "d". Joining the same board again changes
  // nothing.
  EXPECT_EQ(idsOn(late), (Ids{"d", "a", "c"}));
  EXPECT_FALSE(late.add(WbBoard::fromJson(json)));
  // The last epoch is the largest a signed 64-bit number can hold, so no next one could be counted
  // from it.
  for (const char* odd : {"7", "{}", R"({"epoch": "x", "ops": 7})", R"({"epoch": 9223372036854775807})"}) {
    EXPECT_EQ(idsOn(WbBoard::fromJson(*parseJson(odd))), Ids()) << odd;
  }
}

/// Three people draw, erase and clear; each board gets everything in an order of its own, much of it twice.
/// Another order: --gtest_random_seed=N
TEST(WhiteboardBoard, BecomesTheSameForAllWhateverTheOrder) {
  std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
  // The limit must be above 0, as limit - 1 would wrap round to a huge number. Callers therefore
  // check for empty lists first.
  const auto below = [&](std::size_t limit) {
    return std::uniform_int_distribution<std::size_t>(0, limit - 1)(random);
  };
  // The rights are the sender's and travel with the op. Judged by the receiver's rights, the same
  // op could count on one board and not on another.
  struct Sent {
    WbOp op;
    WbRights rights;
  };
  std::size_t shown = 0;
  for (int round = 0; round < 200; ++round) {
    const std::array<std::string, 3> people{"host", "ben", "carla"};
    std::array<WbBoard, 3> boards;
    std::array<std::vector<Sent>, 3> waiting;
    const auto deliver = [&](std::size_t to) {
      if (waiting[to].empty()) return;
      const auto which = waiting[to].begin() + static_cast<std::ptrdiff_t>(below(waiting[to].size()));
      boards[to].apply(which->op, which->rights);
      // Two times in three the op leaves the list; otherwise it stays and will be delivered again
      // later.
      if (below(3) > 0) waiting[to].erase(which);  // else it comes again
    };
    for (int step = 0; step < 60; ++step) {
      const std::size_t who = below(3);
      WbBoard& board = boards[who];
      const std::string id = people[who] + std::to_string(step);
      const WbRights rights = who == 0 ? WbRights::all : WbRights::own;
      WbOp next = dot(id, people[who], board.epoch());
      if (below(3) == 0 && !board.marks().empty()) {
        next.what = WbErase{{board.marks()[below(board.marks().size())]->id}};  // also what isn't theirs
      } else if (who == 0 && below(10) == 0) {
        next = op(id, "host", board.nextEpoch(), WbClear());
      }
      // The sender's board has the op at once, before anyone else's, so the boards already differ
      // in their order here.
      board.apply(next, rights);
      for (std::size_t to = 0; to < 3; ++to) {
        if (to != who) waiting[to].push_back({next, rights});
      }
      // Each step queues two deliveries but lets 1.5 arrive on average, and some of those stay
      // queued. The lists therefore grow, and old ops arrive long after newer ones.
      for (auto arrivals = below(4); arrivals > 0; --arrivals) deliver(below(3));
      if (below(20) == 0) boards[below(3)].add(WbBoard::fromJson(boards[below(3)].toJson()));  // the stored board
    }
    // Empties the lists, so that each board has received every op at least once before they are
    // compared.
    for (std::size_t to = 0; to < 3; ++to) {
      while (!waiting[to].empty()) deliver(to);
    }
    const auto content = [](const WbBoard& board) {
      // Sorted by id, because boards may hold the same marks in a different order. The epoch has
      // to agree as well.
      std::map<std::string, std::string> marks;
      for (const WbMark& mark : board.marks()) marks[mark->id] = toJsonText(mark->toJson());
      return std::pair(board.epoch(), marks);
    };
    ASSERT_EQ(content(boards[0]), content(boards[1])) << "round " << round;
    ASSERT_EQ(content(boards[0]), content(boards[2])) << "round " << round;
    shown += boards[0].marks().size();
  }
  EXPECT_GT(shown, 200U);  // the boards were not simply empty
}

TEST(WhiteboardWire, CarriesStrokesInPiecesThatMayComeTwiceOrInDisorder) {
  // A piece holds up to 200 points, so 450 make pieces of 200, 200 and 50. A stroke without points
  // still takes one packet.
  for (const auto& [points, pieces] :
       std::map<std::size_t, std::size_t>{{0, 1}, {1, 1}, {200, 1}, {201, 2}, {450, 3}}) {
    const WbOp stroke = line("a", points);
    auto packets = wbPacketsOf(stroke);
    ASSERT_EQ(packets.size(), pieces);
    WbChunkAssembler assembler;
    for (std::size_t i = 0; i + 1 < pieces; ++i) {
      EXPECT_FALSE(assembler.feed(packets[i], "anna"));
      EXPECT_FALSE(assembler.feed(packets[i], "anna"));
      // Ben sends the missing last piece under the same id. Pieces are collected by sender, so it
      // doesn't complete Anna's stroke.
      EXPECT_FALSE(assembler.feed(packets[pieces - 1], "ben"));  // can't add to hers
    }
    EXPECT_EQ(assembler.feed(packets.back(), "anna"), stroke);
    // The same assembler gets the pieces again from the back. It must have let go of the finished
    // stroke, or the first of them would already give a result.
    std::ranges::reverse(packets);
    for (std::size_t i = 0; i + 1 < pieces; ++i) EXPECT_FALSE(assembler.feed(packets[i], "anna"));
    EXPECT_EQ(assembler.feed(packets.back(), "anna"), stroke);
  }
  EXPECT_EQ(WbChunkAssembler().feed(wbPacketsOf(dot("a", "anna"))[0], "ben")->by, "ben");  // whoever it claims to be
}

TEST(WhiteboardWire, DropsStrokesThatDontCompleteAndTooLongOnes) {
  const auto now = WbChunkAssembler::Clock::now();
  const auto packets = wbPacketsOf(line("a", 300));
  // Feeds the first of two packets, lets something happen, and tells whether the second still
  // completes the stroke. The time is passed in, so nothing has to wait.
  const auto completes = [&](auto between, auto pause) {
    WbChunkAssembler assembler;
    assembler.feed(packets[0], "anna", now);
    between(assembler);
    return assembler.feed(packets[1], "anna", now + pause).has_value();
  };
  const auto nothing = [](WbChunkAssembler&) {};
  EXPECT_TRUE(completes(nothing, 14s));
  EXPECT_FALSE(completes(nothing, 16s));
  EXPECT_FALSE(completes([](auto& assembler) { assembler.forget("anna"); }, 0s));
  EXPECT_TRUE(completes([](auto& assembler) { assembler.forget("ben"); }, 0s));
  // Opens this many strokes that stay incomplete, as 201 points need two packets and one is sent.
  // They begin a second after "a", which makes "a" the oldest.
  const auto begin = [&](const std::string& who, int count) {
    return [=](WbChunkAssembler& assembler) {
      for (int i = 0; i < count; ++i) assembler.feed(wbPacketsOf(line(std::to_string(i), 201))[0], who, now + 1s);
    };
  };
  // Nineteen more and "a" make 20 open strokes, which is allowed. With twenty more, "a" has to
  // give way. Ben's hundred don't count against Anna.
  EXPECT_TRUE(completes(begin("anna", 19), 2s));
  EXPECT_FALSE(completes(begin("anna", 20), 2s));
  EXPECT_TRUE(completes(begin("ben", 100), 2s));

  WbChunkAssembler assembler;
  // The stroke is one point over 100,000, and not even its last packet may complete it.
  for (const std::string& packet : wbPacketsOf(line("long", 100'001))) EXPECT_FALSE(assembler.feed(packet, "anna"));
}

TEST(WhiteboardWire, NeverExceedsWhatTheMediaServerPassesOn) {
  WbErase erase;
  // The quotation marks and the control character grow when they are escaped in JSON, so the limit
  // holds only if sizes are measured on the finished text.
  for (int i = 0; i < 1000; ++i)
    erase.ids.push_back("participant-\"\x01\" with a long identity_1760000000000000_" + std::to_string(i));
  WbOp far = line("far", 1000);
  // Each coordinate needs eight characters, with its sign, two digits before the point and four
  // after it, which makes the pieces about as large as they get.
  for (WbPoint& point : std::get<WbStroke>(far.what).points) point = {-99.12345, -99.12345};
  WbErase erased;
  for (const WbOp& each : {op("e", "host", 0, erase), far}) {
    for (const std::string& packet : wbPacketsOf(each)) {
      EXPECT_LE(packet.size(), media::kLargestPacket);
      // A fresh assembler for each packet: every part of the erasure must be readable alone, while
      // a piece of the long stroke gives nothing here.
      const auto read = WbChunkAssembler().feed(packet, "host");
      if (const auto* part = read ? read->as<WbErase>() : nullptr) {
        erased.ids.insert(erased.ids.end(), part->ids.begin(), part->ids.end());
      }
    }
  }
  EXPECT_EQ(erased, erase);
}

TEST(WhiteboardWire, ShowsWhatOthersAreAboutToDraw) {
  const WbLivePacket live{"a", {.color = 0xFF000000, .points = {{0.1, 0.2}}}, 4, false};
  EXPECT_EQ(parseJson(live.toText()),
            parseJson(R"({"t": "lv", "id": "a", "c": 4278190080, "w": 0.004, "tl": "pen", "i": 4, "p": [0.1, 0.2]})"));
  EXPECT_EQ(std::get<WbLivePacket>(readWbLive(live.toText())), live);
  EXPECT_TRUE(std::get<WbLivePacket>(readWbLive(R"({"t": "lv", "id": "a", "d": true})")).done);
  for (const WbCursorPacket& cursor : {WbCursorPacket{{{0.12345678, 0.5}}, true}, WbCursorPacket{}}) {
    EXPECT_EQ(std::get<WbCursorPacket>(readWbLive(cursor.toText())), cursor);
  }
  // A cursor packet without a position tells that the cursor is gone.
  EXPECT_EQ(WbCursorPacket().toText(), R"({"t":"cu"})");
  // Also turned down is a well-formed finished stroke of type "s", which is no live packet.
  for (const char* damaged :
       {"", "\xff", "[]", "7", R"({"t": 7})", R"({"t": "lv", "id": ""})", R"({"t": "lv", "p": [1, 2]})",
        R"({"t": "s", "id": "a"})", R"({"t": "cu", "p": ["x", 1]})"}) {
    EXPECT_TRUE(std::holds_alternative<std::monostate>(readWbLive(damaged))) << damaged;
  }
}

TEST(WhiteboardLive, ShowsStrokesUntilTheyArriveOrAreGivenUp) {
  const auto start = WbLive::Clock::now();
  WbBoard board;
  WbLive live;
  // Sends one more point of a stroke at a chosen time after the start. Points with the same id are
  // added to the same stroke.
  const auto draws = [&](const std::string& id, const std::string& who, WbPoint point, auto after) {
    return live.take(WbLivePacket{id, {.points = {point}}}.toText(), who, "Anna", board, start + after);
  };
  EXPECT_TRUE(draws("a", "anna", {0.1, 0.1}, 0s));
  EXPECT_TRUE(draws("a", "anna", {0.2, 0.1}, 1s));
  EXPECT_TRUE(draws("b", "ben", {0.3, 0.1}, 1s));
  ASSERT_EQ(live.strokes().size(), 2U);
  EXPECT_EQ(live.strokes()[0]->as<WbStroke>()->points, (std::vector<WbPoint>{{0.1, 0.1}, {0.2, 0.1}}));
  // The cursor follows the newest point, so drawing needs no cursor packets of its own.
  EXPECT_EQ(live.cursors()[0], (WbRemoteCursor{"anna", "Anna", {0.2, 0.1}, true}));

  board.apply(dot("b", "ben"), WbRights::own);
  EXPECT_TRUE(live.finish("b"));
  // A live packet may arrive after the finished stroke. Since the board already has "b", it must
  // not come up again beside it.
  EXPECT_FALSE(draws("b", "ben", {0.4, 0.1}, 2s));  // was overtaken

  // Anna has given up her stroke, and moves on.
  EXPECT_TRUE(live.take(WbCursorPacket{{{0.5, 0.5}}}.toText(), "anna", "Anna", board, start + 5s));
  // Anna's last point came at 1s. After 5 seconds of silence her stroke is still shown, after 6 it
  // is given up. Her cursor moved at 5s and stays, while Ben's goes.
  EXPECT_FALSE(live.expire(start + 6s));
  EXPECT_TRUE(live.expire(start + 7s));
  EXPECT_TRUE(live.strokes().empty());
  ASSERT_EQ(live.cursors().size(), 1U);
  EXPECT_TRUE(live.take(WbCursorPacket().toText(), "anna", "Anna", board));
  EXPECT_TRUE(live.cursors().empty());

  for (int i = 0; i < 30; ++i) draws(std::to_string(i), "carla", {0, 0}, 8s);
  // Of thirty strokes that one person has begun, twenty are kept, so a single sender can't fill
  // the board without end.
  EXPECT_EQ(live.strokes().size(), 20U);
  EXPECT_TRUE(live.forget("carla"));
  EXPECT_TRUE(live.strokes().empty() && live.cursors().empty());
}

}  // namespace
}  // namespace app
