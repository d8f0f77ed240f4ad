/*
 * Builds the tab for speaker, microphone, backgrounds and camera. The speaker and microphone boxes
 * join a device select with a button that tries the device out; the camera has its select above
 * the user's own picture. The microphone test is driven through its controller: the button toggles
 * it, a newly chosen device is passed on to it, and the box shows whatever state it reports.
 */
#include "providers/devices/audio_test_provider.h"
#include "providers/devices/backgrounds_provider.h"
#include "ui/pages/settings/tabs/tabs.h"
#include "ui/widgets/room/device_notices.h"
#include "ui/widgets/settings/background_grid.h"
#include "ui/widgets/settings/device_select.h"
#include "ui/widgets/settings/own_picture.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

namespace {

using Kind = Device::Kind;

/// A device with the button that tries it out.
El deviceBox(Kind kind, El tryOut) {
  const El line = row(10, {make<DeviceSelect>(kind).expand(), tryOut.align(kEnd, kEnd)});
  const El box = column(8, {line, automaticDeviceNote(kind)}).css("settings-box device-box");
  followLayout(box, [box](bool wide) { box.css("narrow", !wide); });
  return box;
}

class SpeakerTest : public Component {
 public:
  SpeakerTest() {
    setRoot(
        settingsOutlineButton("volume_up", texts.settings_testSpeaker, [this] { return play(); }).id("test-speaker"));
  }

 private:
  // Waits for the result of the test and tells the user only of a failure.
  Task<void> play() {
    const bool played = co_await playSpeakerTest();
    if (!played) showAppToast(root(), texts.room_deviceSwitchFailed);
  }
};

/// Listens to the chosen microphone for a while, but not after the user has turned to something else.
class MicrophoneBox : public Component {
 public:
  MicrophoneBox() {
    const El symbol = icon("mic", 18), caption = wholeCaption("");
    // The label and the caption are empty only until the first call of the watch below, which
    // comes at once.
    const El button = pressable(row(8, {symbol, caption}).align(kCenter), "", "settings-button",
                                [this] { test_->toggle(wishes_->state().micDeviceId); });
    auto* meter = new AudioLevelMeter;
    const El silent = paragraph(texts.settings_micTestUnavailable, "secondary");
    setRoot(deviceBox(Kind::microphone, button.id("test-microphone")).add({meter->root(), silent}));
    // Button and meter follow the test's state and not the press, so they are right also when the
    // test ends without one, as on "unmap" below.
    watch(root(), test_, [=](const MicTest& test) {
      const char* name = test.isRunning ? texts.settings_stopTest : texts.settings_testMicrophone;
      symbol.icon(test.isRunning ? "stop" : "mic");
      caption.text(name);
      button.label(name);
      meter->root().visible(test.isRunning);
      meter->setLevels(test.levels);
      silent.visible(test.levelUnavailable);
    });
    // Watches micDeviceId alone, so a change of another preference doesn't touch a running test.
    watch(root(), wishes_, &PreMeetingPreferences::micDeviceId, [this](const auto& id) { test_->switchDevice(id); });
    // GTK sends "unmap" whenever the box stops being shown, be it that the page is left or that a
    // parent is hidden.
    on(root(), "unmap", [this] { test_->stop(); });
  }

 private:
  const std::shared_ptr<MicTestController> test_ = micTestProvider();
  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> wishes_ = preMeetingPreferencesProvider();
};

// The grid's 7 or 4 is chosen once, when the tab is built; only the group's visibility is kept up
// to date afterwards.
El backgrounds() {
  const El group =
      settingsBoxGroup(texts.settings_backgrounds, make<BackgroundEffectGrid>(isWideLayout() ? 7 : 4, true));
  watch(group, backgroundsOfferedProvider(), [group](bool allowed) { group.visible(allowed); });
  return group.id("backgrounds");
}

}  // namespace

El audioVideoTab() {
  const El devices = column(12, {deviceBox(Kind::speaker, make<SpeakerTest>()), make<MicrophoneBox>(), backgrounds()});
  auto* picture = new OwnPicture(texts.settings_cameraPreviewUnavailable);
  // The point after 565 keeps the division from being one of integers: it gives about 1.99 instead
  // of 1.
  picture->ratio = 565. / 284;
  const El camera =
      column(4, {make<DeviceSelect>(Kind::camera, false, texts.meeting_video), picture->root().expand(true, true)});
  const El card = settingsCard(1188, {settingsColumns(devices, camera, true)});
  tellAboutDevices(card);
  return card;
}

}  // namespace app
