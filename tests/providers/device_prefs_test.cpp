// Preferences that belong to the device.
#include "providers/devices/pre_meeting_provider.h"
#include "providers/preferences/display_prefs_provider.h"
#include "providers/preferences/gallery_prefs_provider.h"
#include "providers/preferences/notification_settings_provider.h"
#include "support/temp_folder.h"

namespace app {
namespace {

class DevicePrefs : public testing::Test {
 protected:
  // The body of a destructor runs before the members go, so the providers are released while the
  // folder and the replaced storage are still there.
  ~DevicePrefs() override { releaseKept(); }

  // Declared before the subscription and so destroyed after it: the folder outlives the storage
  // that is put into it.
  TempFolder folder_;
  // A storage built after a release reads the same file again, which is what makes a restart
  // possible within one test.
  Subscription stored_ =
      storageServiceProvider.replace([this] { return std::make_shared<StorageService>(folder_ / "preferences.json"); });
};

TEST_F(DevicePrefs, AreThereAgainAfterARestart) {
  EXPECT_EQ(notificationSettingsProvider()->state(), NotificationSettings());
  EXPECT_EQ(displayPrefsProvider()->state(), DisplayPrefs());
  EXPECT_EQ(galleryPageSizeProvider()->state(), GalleryPageSizes());
  notificationSettingsProvider()->setNotificationsEnabled(false);
  displayPrefsProvider()->setShowReactions(false);
  galleryPageSizeProvider()->set(30, true);
  preMeetingPreferencesProvider()->set({.cameraEnabled = true, .cameraDeviceId = "front", .micDeviceId = "headset"});
  // Taking a wish back has to reach the file too, or "headset" would be back after the restart.
  preMeetingPreferencesProvider()->update([](auto& wishes) { wishes.micDeviceId.reset(); });

  // Stands for the restart: the next call of each provider builds it anew from the file.
  releaseKept();
  EXPECT_EQ(notificationSettingsProvider()->state(), NotificationSettings({.notificationsEnabled = false}));
  EXPECT_EQ(displayPrefsProvider()->state(), DisplayPrefs{.showReactions = false});
  EXPECT_EQ(galleryPageSizeProvider()->state(), GalleryPageSizes({.wide = 30}));
  // Just the camera's id is expected here; cameraEnabled comes back at its default and the
  // microphone is gone.
  EXPECT_EQ(preMeetingPreferencesProvider()->state(), PreMeetingPreferences{.cameraDeviceId = "front"});
}

TEST_F(DevicePrefs, AreAsUsualWhereNothingSensibleIsStored) {
  const auto storage = storageServiceProvider();
  // 40 is no size on offer, so the wide size falls back to 9, while the narrow 9 is taken as
  // stored. This must be written before the provider is first used, as it reads the storage when
  // built.
  storage->setString("gallery_page_size", "40");
  storage->setString("gallery_page_size_narrow", "9");
  EXPECT_EQ(galleryPageSizeProvider()->state(), (GalleryPageSizes{.narrow = 9, .wide = 9}));
  galleryPageSizeProvider()->set(16, false);  // only in wide windows
  // The narrow size becomes 4, neither the 16 asked for nor the 9 from before, and that is what
  // gets stored.
  EXPECT_EQ(storage->getString("gallery_page_size_narrow"), "4");

  // A field of the wrong type falls back by itself and does not spoil its neighbour: showReactions
  // stays false.
  storage->setString("display_prefs", R"({"showReactions": false, "animateEmojis": "no"})");
  EXPECT_EQ(displayPrefsProvider()->state(), DisplayPrefs{.showReactions = false});
  // The first is valid JSON but no object, the second is no JSON at all. Both give the defaults.
  for (const char* broken : {"[true]", "{"}) {
    releaseKept();
    // Asks for the storage again, since after the release the local one need not be the instance
    // that new providers read.
    storageServiceProvider()->setString("display_prefs", broken);
    EXPECT_EQ(displayPrefsProvider()->state(), DisplayPrefs());
  }
}

}  // namespace
}  // namespace app
