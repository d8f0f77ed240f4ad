// What is left of a meeting's whiteboard the next day.
#include "data/datasources/whiteboard_remote_datasource.h"
#include "data/repositories/livekit_repository.h"
#include "first_meeting/client.h"
#include "services/whiteboard/renderer.h"
#include "ui/widgets/meetings/details/whiteboards_section.h"

namespace app {
namespace {

using namespace std::chrono_literals;

using StoredWhiteboards = ClientTest;

// Uploads a board by hand, without a whiteboard ever being open, then looks at it through the
// section of its session.
TEST_F(StoredWhiteboards, AreListedAndSeen) {
  signIn("ben");
  const auto seat = await(LiveKitRepository().generateToken("stand-up", {}));
  ASSERT_TRUE(seat);
  const MeetingPass pass{.meetingId = "stand-up", .chatToken = *seat->chatToken};
  const std::string drawn = R"({"v":1,"epoch":0,"ops":[]})";
  WhiteboardRemoteDatasource boards;
  ASSERT_TRUE(await(boards.uploadSnapshot(pass, "b1", {.board = drawn, .opCount = 12, .png = renderBoardPng({})})));

  const auto session = await(boards.listBoards("stand-up")).value().at(0).sessionId;
  show(ui::make<SessionWhiteboards>("stand-up", session.value()));
  ASSERT_TRUE(waitFor([&] { return find("view-board") != nullptr; }));
  // Set only once the list is shown. The first click meets the failure and has to leave a toast
  // and a button that still works; the second click opens the picture.
  server->act("rest/fail", {{"call", "GET /meetings/{m}/whiteboards/{board}/download"}});
  driver::click(find("view-board"));
  ASSERT_TRUE(waitFor([] { return isAppToastShown(); }));
  ASSERT_TRUE(sees("view-board"));
  driver::click(find("view-board"));
  EXPECT_TRUE(waitFor([&] { return find("stored-whiteboard") != nullptr; }));
  driver::click(find("close-picture"));
  EXPECT_TRUE(gone("stored-whiteboard"));
}

// Without a title the id makes the name. Otherwise the ends are trimmed and each unfit character
// becomes one underscore: "a/b:" turns into "a_b_". The last title has three letters of two bytes
// each and gives three underscores, so characters count, not bytes. The flag chooses .png or
// .json.
TEST(StoredWhiteboard, IsSavedUnderANameThatEveryDiskTakes) {
  WhiteboardSummary board{.id = 42};
  EXPECT_EQ(whiteboardFileName(board, true), "whiteboard-42.png");
  board.title = " a/b: Plan 2 ";
  EXPECT_EQ(whiteboardFileName(board, false), "a_b_ Plan 2.json");
  board.title = "لوح";
  EXPECT_EQ(whiteboardFileName(board, true), "___.png");
}

}  // namespace
}  // namespace app
