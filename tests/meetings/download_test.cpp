#include "first_meeting/client.h"
#include "providers/server_config_provider.h"

namespace app {
namespace {

using DownloadTest = ClientTest;

TEST_F(DownloadTest, OffersTheClientForEveryPlatformAlsoToGuests) {
  server->act("rest/fail", {{"call", "GET /public/config"}, {"status", 503}, {"times", 2}});
  openAt("/download");
  EXPECT_TRUE(reads("Downloads could not be loaded. Please try again later."));
  const auto comesAtLast = [&] {
    if (GtkWidget* retry = find("retry")) driver::click(retry);
    return find("linux") != nullptr;
  };
  ASSERT_TRUE(waitFor(comesAtLast, std::chrono::seconds(10)));
  EXPECT_TRUE(isShown("Windows"));
  EXPECT_FALSE(find("retry"));
}

}  // namespace
}  // namespace app
