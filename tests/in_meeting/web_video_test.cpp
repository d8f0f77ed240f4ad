#include "web_video/web_video.h"

#include <dlfcn.h>

#include "look/screens.h"
#include "support/driver.h"
#include "support/practice_server.h"

using namespace std::chrono_literals;

namespace {

class WebVideoTest : public testing::Test {
 protected:
  WebVideoTest() {
    gtk_init(nullptr, nullptr);
    setUpScreens("en");
    void* library = dlopen("libweb_video.so", RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
    if (!library) throw std::runtime_error(dlerror());
    const auto make = reinterpret_cast<MakeWebVideo*>(dlsym(library, "makeWebVideo"));
    video.reset(make({.message = [this](const std::string& json) { messages += json; },
                      .outside = [this](const std::string& address) { outside = address; },
                      .gone = [this] { gone = true; },
                      .sound = [heard = heard](auto piece) { *heard += *std::ranges::max_element(piece) > 100; }}));
    window = driver::open(video->widget(), {640, 360});
    video->load(page + "?v=film0000001&controls=0&mute=0");
  }
  ~WebVideoTest() override {
    video.reset();
    gtk_widget_destroy(window);
  }
  /// For a second at least.
  bool isHeard() {
    *heard = 0;
    return waitFor([&] { return *heard > 60; }, 20s);
  }

  PracticeServer server;
  const std::string page = server.api().substr(0, server.api().rfind("/api")) + "/yt_player.html";
  const std::shared_ptr<std::atomic<int>> heard = std::make_shared<std::atomic<int>>(0);
  std::string messages, outside;
  bool gone = false;
  std::unique_ptr<WebVideo> video;
  GtkWidget* window;
};

TEST_F(WebVideoTest, GivesItsSoundToTheClient) {
  EXPECT_TRUE(isHeard());
  EXPECT_TRUE(messages.contains("currentTime"));
  video->command("pauseVideo");
  waitFor([&] { return messages.ends_with(R"("playerState":2}})"); }, 10s);
  *heard = 0;
  letPass(500ms);
  EXPECT_EQ(*heard, 0);
}

TEST_F(WebVideoTest, TellsWhenItsPageHasEndedAndCanLoadItAgain) {
  ASSERT_TRUE(isHeard());
  video->terminate();
  EXPECT_TRUE(waitFor([&] { return gone; }, 10s));
  video->load(page + "?v=film0000001&controls=0&mute=0");
  EXPECT_TRUE(isHeard());
}

TEST_F(WebVideoTest, StaysOnItsPage) {
  video->load(page + "?v=leaves00001&controls=0&mute=0");
  EXPECT_TRUE(waitFor([&] { return outside.ends_with("/terms"); }, 20s));
  EXPECT_TRUE(isHeard());
}

}  // namespace
