/*
 * Opens the download page as a guest and checks that it recovers when its configuration cannot be
 * fetched, and that a link no program opens is copied instead.
 */
#include "first_meeting/client.h"
#include "ui/widgets/common/open_link.h"

namespace app {
namespace {

using DownloadTest = ClientTest;

TEST_F(DownloadTest, OffersTheClientForEveryPlatformAlsoToGuests) {
  server->act("rest/fail", {{"call", "GET /public/config"}, {"status", 503}, {"times", 2}});
  openAt("/download");
  EXPECT_TRUE(reads("Downloads could not be loaded. Please try again later."));
  // waitFor asks this repeatedly, so retry can be pressed again when the second of the two
  // failures comes.
  const auto comesAtLast = [&] {
    if (GtkWidget* retry = find("retry")) driver::click(retry);
    return find("linux") != nullptr;
  };
  ASSERT_TRUE(waitFor(comesAtLast));
  EXPECT_TRUE(isShown("Windows"));
  EXPECT_FALSE(find("retry"));
}

TEST_F(DownloadTest, CopiesALinkThatNothingOpens) {
  openAt("/download");
  ASSERT_TRUE(reads("Linux"));
  spawn(openLink(find("linux"), "unknown://example.org/client?key=1"));
  EXPECT_TRUE(reads("Copied: *unknown://example.org/client*"));
  EXPECT_EQ(copied(), "unknown://example.org/client?key=1");
}

}  // namespace
}  // namespace app
