/*
 * Pages through a report of past meetings in a running client, exports it, opens one meeting's
 * participants and recovers from a refusal. Each test starts signed in with 24 meetings on the
 * server and the first ten on show. The server is filled before the page opens, so that its first
 * load finds them.
 */
#include "first_meeting/client.h"
#include "support/save_dialog.h"

namespace app {
namespace {

class ReportsTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    signIn();
    server->act("fill", {{"user", "anna"}, {"pastMeetings", 24}});
    openAt("/reports");
    ASSERT_TRUE(reads("Showing: 1 to 10 of 24"));
  }
};

TEST_F(ReportsTest, LeafsThroughAllMeetingsAndExportsThemWhole) {
  const TempFolder folder;
  gtk_widget_activate(find("next-page"));
  ASSERT_TRUE(reads("Showing: 11 to 20 of 24"));
  gtk_widget_activate(find("next-page"));
  ASSERT_TRUE(reads("Showing: 21 to 24 of 24"));
  ASSERT_TRUE(reads("24"));  // the last line's number: the lines come later
  EXPECT_FALSE(gtk_widget_get_sensitive(find("next-page")));

  spawn(chooseWhere(folder / "", "meetings.csv"));
  click("export");
  const auto lines = [&] {
    char* table = nullptr;
    // Until the file is there this counts 0, and the wait goes on.
    if (!g_file_get_contents((folder / "meetings.csv").c_str(), &table, nullptr, nullptr)) return std::ptrdiff_t(0);
    const auto count = std::ranges::count(std::string_view(table), '\n');
    g_free(table);
    return count;
  };
  // 24 meetings and one line of titles, although the page on show holds only four.
  EXPECT_TRUE(waitFor([&] { return lines() == 25; }));  // with the titles
}

TEST_F(ReportsTest, LeafsOnWithEachPressAlsoOnASlowLine) {
  server->act("rest/delay", {{"seconds", 0.5}});
  for (int press = 0; press < 2; ++press) gtk_button_clicked(GTK_BUTTON(find("next-page")));
  EXPECT_TRUE(reads("24"));
}

TEST_F(ReportsTest, ShowsWhoWasInAMeeting) {
  click("report-row");
  EXPECT_TRUE(reads("Participant details"));
  EXPECT_TRUE(reads("Anna Berger"));
  click("unique-users");
  EXPECT_TRUE(reads("Anna Berger"));
  click("close-report");
  EXPECT_TRUE(waitFor([&] { return !find("close-report"); }));
}

TEST_F(ReportsTest, SaysWhyThereIsNothingAndTriesAgain) {
  server->refuse("GET /reports/meetings", "Not now.");
  click("search");
  EXPECT_TRUE(reads("Not now."));
  gtk_widget_activate(find("retry"));
  EXPECT_TRUE(waitFor([&] { return !isShown("Not now."); }));
}

}  // namespace
}  // namespace app
