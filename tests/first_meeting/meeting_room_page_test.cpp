// The meeting's page against the practice server, where a practice participant is always there.
#include "ui/pages/room/meeting_room_page.h"

#include "look/screens.h"
#include "support/driver.h"
#include "support/memory_secrets.h"
#include "support/practice_server.h"
#include "ui/widgets/shell/root_view.h"

using namespace app;
using namespace std::chrono_literals;

namespace {

struct RoomPage : driver::UiTest {
  static void SetUpTestSuite() {
    UiTest::SetUpTestSuite();
    setUpScreens("en");
    server = std::make_unique<PracticeServer>();
  }
  static void TearDownTestSuite() { server.reset(); }
  void SetUp() override {
    replaced.push_back(secretStoreProvider.replace([] { return std::make_shared<MemorySecrets>(); }));
    replaced.push_back(httpClientProvider.replace([] {
      return std::make_shared<HttpClient>(HttpClient::Options{.baseUrl = server->api(), .log = false});
    }));
    replaced.push_back(reachabilityServiceProvider.replace([] { return std::make_shared<ReachabilityService>(server->api()); }));
    replaced.push_back(webSocketNotifierProvider.replace([] { return std::make_shared<WebSocketNotifier>(server->realtime()); }));
    deviceListsProvider()->cameras->set({{.kind = Device::Kind::camera, .id = "camera", .name = "Camera",
                                          .elements = "videotestsrc is-live=true pattern=ball"}});
    deviceListsProvider()->microphones->set({{.kind = Device::Kind::microphone, .id = "microphone", .name = "Microphone",
                                              .elements = "audiotestsrc is-live=true wave=silence samplesperbuffer=480"}});
    show(ui::make<RootView>());
  }
  void TearDown() override {
    UiTest::TearDown();
    waitFor([] { return false; }, 100ms);
    replaced.clear();
    releaseKept();
  }
  void open(const std::string& meeting, ValueMap typed = {{"name", std::string("Anna")}}) {
    appRouterProvider()->go("/room/" + meeting, std::move(typed));
  }
  std::string text(const char* id) {
    GtkWidget* widget = find(id);
    return GTK_IS_LABEL(widget) ? gtk_label_get_text(GTK_LABEL(widget)) : "";
  }
  bool joins() {
    return waitFor([] { return roomNotifierProvider()->state().participants.size() > 1; }, 10s);
  }
  void keep(const char* name) {
    cairo_surface_t* picture = driver::picture(window);
    g_mkdir_with_parents("build/pictures", 0755);
    cairo_surface_write_to_png(picture, (std::string("build/pictures/") + name + ".png").c_str());
    cairo_surface_destroy(picture);
  }

  static inline std::unique_ptr<PracticeServer> server;
  std::vector<Subscription> replaced;
};

TEST_F(RoomPage, JoinsShowsTheOthersAndLeaves) {
  open("stand-up");
  ASSERT_TRUE(sees("joining"));
  keep("joining");
  ASSERT_TRUE(joins());
  driver::settle();
  driver::click(find("camera"));
  EXPECT_TRUE(waitFor([] { return roomNotifierProvider()->state().isCameraEnabled(); }, 5s));
  waitFor([] { return false; }, 1s);
  keep("meeting");
  driver::click(find("view"));
  driver::settle();
  keep("meeting-speaker-view");
  driver::click(find("leave"));
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/guest-join"; }));
}

TEST_F(RoomPage, AsksForThePasscodeUntilItIsRight) {
  open("budget");
  ASSERT_TRUE(sees("passcode"));
  EXPECT_TRUE(find("joining"));  // nothing is wrong yet
  type("passcode", "1");
  driver::click(find("join-with-passcode"));
  const auto checked = [] { return server->count("POST /meetings/{m}/livekit/verify-passcode"); };
  ASSERT_TRUE(waitFor([&] { return checked() == 1; }));
  waitFor([] { return false; }, 100ms);
  ASSERT_TRUE(find("passcode"));
  type("passcode", "246810");
  driver::click(find("join-with-passcode"));
  EXPECT_TRUE(joins());
}

TEST_F(RoomPage, ReturnsWithTheReasonWhenTheHostEndsTheMeeting) {
  open("stand-up");
  ASSERT_TRUE(joins());
  server->act("meeting/end", {{"meeting", std::string("stand-up")}});
  EXPECT_TRUE(waitFor([] { return appRouterProvider()->location() == "/guest-join"; }, 5s));
  EXPECT_EQ(text("toast"), "The meeting has been ended by the host.");
}

}  // namespace
