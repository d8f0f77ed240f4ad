/*
 * Checks the settings pages against the practice server: what they show, how a change is saved or
 * taken back, and what remains after a look elsewhere. openTab signs in, opens a tab and waits
 * until the settings have arrived. What the server is told to store, limit or refuse has to be
 * told before the page or click that should meet it.
 */
#include <gtk/gtk.h>

#include "profile/profile_test.h"
#include "providers/devices/audio_test_provider.h"
#include "providers/devices/preview_camera_provider.h"
#include "providers/preferences/user_settings_provider.h"

namespace app {
namespace {

class SettingsTest : public ProfileTest {
 protected:
  void openTab(const char* slug) {
    signIn();
    openAt(std::string("/settings?tab=") + slug);
    ASSERT_TRUE(waitFor([] { return userSettingsProvider()->state().value.has_value(); }));
  }
  static bool isOn(GtkWidget* toggle) { return gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(toggle)); }
  /// The switch in the row with this text.
  GtkWidget* toggleOf(const std::string& label) {
    GtkWidget* row = gtk_test_find_label(window, label.c_str());
    // The row that also holds the switch is two parents above the label. If the nesting of the
    // rows changes, this count has to change with it.
    for (int up = 0; up < 2; ++up) row = gtk_widget_get_parent(row);
    return gtk_test_find_widget(row, "*", GTK_TYPE_TOGGLE_BUTTON);
  }
  void choose(const std::string& from, const std::string& what) {
    clickText(from);
    clickText(what);
  }
};

TEST_F(SettingsTest, ARefusedChangeIsTakenBackButNotTheNextOne) {
  openTab("security");
  GtkWidget* passcode = toggleOf("Require meeting passcode");
  ASSERT_FALSE(isOn(passcode));
  server->act("rest/fail", {{"call", "PUT /users/me/settings"}});
  driver::click(passcode);
  // The second click doesn't wait for the first answer, so both changes overlap. Taking back the
  // refused one must not carry this one away.
  driver::click(toggleOf("Only authenticated users may join"));
  EXPECT_TRUE(reads("Could not save that setting"));
  EXPECT_TRUE(waitFor([&] { return !isOn(passcode); }));
  EXPECT_TRUE(isOn(toggleOf("Only authenticated users may join")));
}

TEST_F(SettingsTest, OffersWhatIsStoredAndWhatThePlanAllows) {
  server->act("settings", {{"user", "anna"}, {"retentionDays", 45}});
  // Under a limit of 40 minutes the list may offer 15 and 30, but not 45. Seeing "15 minutes"
  // below first proves that the list is open, so that the missing entry means something.
  server->act("limit", {{"metricKey", "meeting.duration.minutes.max"}, {"limit", 40}});
  server->act("feature", {{"feature", "cloud_recording"}, {"on", false}});
  openTab("recording");
  EXPECT_TRUE(reads("45 days"));
  ASSERT_TRUE(reads("Cloud"));
  EXPECT_TRUE(waitFor([&] { return !gtk_widget_is_sensitive(gtk_test_find_label(window, "Cloud")); }));
  keep("settings-recording");

  click("general");
  clickText("30 minutes");
  EXPECT_TRUE(reads("15 minutes"));
  EXPECT_FALSE(isShown("45 minutes"));
  driver::press(window, GDK_KEY_Escape);
}

TEST_F(SettingsTest, ANarrowWindowPicksFromASheet) {
  signIn();
  openAt("/settings/general");
  resize({720, 540});
  ASSERT_TRUE(waitFor([] { return userSettingsProvider()->state().value.has_value(); }));
  clickText("30 minutes");
  ASSERT_TRUE(sees("close-mark"));  // which no menu has
  driver::settle();
  clickText("45 minutes");
  EXPECT_TRUE(waitFor([] { return userSettingsProvider()->state().value->defaultMeetingDurationMinutes == 45; }));
}

TEST_F(SettingsTest, CanBeAskedForAgainWhenTheyDidNotCome) {
  const std::pair<const char*, const char*> pages[] = {
      {"/settings?tab=security", "Require meeting passcode"},
      {"/settings/general", "Automatically copy invitation after scheduling"},
      {"/profile/notifications", "Meeting Reminders"},
  };
  for (const auto& [location, setting] : pages) {
    SCOPED_TRACE(location);
    // What the round before has loaded must not serve this one, or the failures set below would
    // never be met.
    releaseKept();
    signIn();
    // Two failures use up the loading on arrival and the first retry, so the second press of
    // "retry" is the one that brings the settings.
    server->act("rest/fail", {{"call", "GET /users/me/settings"}, {"times", 2}});
    openAt(location);
    click("retry");
    click("retry");
    EXPECT_TRUE(gone("retry"));
    EXPECT_TRUE(waitFor([&] { return gtk_widget_is_sensitive(toggleOf(setting)); }));
    gtk_widget_destroy(std::exchange(window, nullptr));
  }
}

TEST_F(SettingsTest, TheTabOutlastsALookAtAnotherPage) {
  openTab("display");
  clickText("Home");
  ASSERT_TRUE(reaches("/home"));
  clickText("Settings");
  EXPECT_TRUE(reaches("/settings?tab=display"));
  // Pressing a switch of this tab shows that its content is there, and not only its address.
  click("show-reactions");
}

TEST_F(SettingsTest, TheCameraIsOnOnlyWhileOneSeesIt) {
  // Not the one that an earlier test's desktop has left: its pipewiresink may give nothing once it is linked anew.
  deviceListsProvider()->cameras->set(
      {{.kind = Device::Kind::camera, .id = "camera", .name = "Camera", .elements = "videotestsrc is-live=true"}});
  openTab("audio-video");
  // The test holds on to this object, so its state can still be read after the page is gone.
  const auto camera = previewCameraProvider();
  ASSERT_TRUE(waitFor([&] { return camera->state().picture != nullptr; }));
  click("test-microphone");
  EXPECT_TRUE(reads("Stop"));
  keep("settings-audio-video");
  clickText("Home");
  // A missing picture could also come from a failure. With failed still false, the camera was let
  // go on purpose.
  EXPECT_TRUE(waitFor([&] { return !camera->state().picture && !camera->state().failed; }));
  EXPECT_FALSE(micTestProvider()->state().isRunning);
  clickText("Settings");
  EXPECT_TRUE(waitFor([&] { return camera->state().picture != nullptr; }));
}

}  // namespace
}  // namespace app
