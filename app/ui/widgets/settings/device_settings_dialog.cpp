/*
 * Puts together a dialog of an audio and a video pane and opens it as a layer over the window.
 * Whether the layout is wide and whether backgrounds are offered decide its form: two panes side
 * by side, one scrolling column, or a bottom sheet. The selects, switches and picture inside
 * follow the shared providers themselves, so the dialog passes no choices between them and has
 * nothing to save when it closes.
 */
#include "ui/widgets/settings/device_settings_dialog.h"

#include "providers/devices/backgrounds_provider.h"
#include "ui/widgets/common/bottom_sheet.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/settings/background_grid.h"
#include "ui/widgets/settings/device_select.h"
#include "ui/widgets/settings/gallery_page_size.h"
#include "ui/widgets/settings/own_picture.h"

using namespace ui;

namespace app {

using Kind = Device::Kind;

namespace {

/// Shows whether a device is on, as everywhere else, and turns it on or off.
class DeviceSwitch : public Component {
 public:
  // Without the right to use the device the switch gets no handler: it still shows the state
  // through the watch below, but a press has nothing to call.
  DeviceSwitch(Kind kind, bool mayUse) : kind_(kind) {
    const char* name = kind == Kind::camera ? texts.room_camera : texts.room_microphone;
    const auto change = [this](bool on) { spawn(turn(on)); };
    toggle_ = new AppSwitch(name, false, mayUse ? std::function<void(bool)>(change) : nullptr);
    const El symbol = icon("mic", 20);
    setRoot(row(10, {symbol, text(name).expand(),
                     toggle_->root().id(kind == Kind::camera ? "camera-switch" : "microphone-switch")}));
    watch(root(), wishes_, isOn_, [=, this](bool on) {
      toggle_->setValue(on);
      symbol.icon(kind == Kind::camera ? (on ? "videocam" : "videocam_off") : (on ? "mic" : "mic_off"));
    });
  }

 private:
  Task<void> turn(bool on) {
    const auto media = localMediaProvider();
    co_await (kind_ == Kind::camera
                  ? runRoomAction(*this, media->setCameraEnabled(on), texts.room_unableToUpdateCamera)
                  : runRoomAction(*this, media->setMicrophoneEnabled(on), texts.room_unableToUpdateMicrophone));
    // Reads the preference again instead of trusting `on`. If the microphone was off and the
    // attempt to turn it on changes nothing, micEnabled stays false and gives the watch no change
    // to report, so the switch must be put back here.
    toggle_->setValue(wishes_->state().*isOn_);  // also when a host was faster, and it stays off
  }
  const Kind kind_;
  // Must stay below kind_: members are initialised in the order of their declaration, and this one
  // reads kind_.
  bool PreMeetingPreferences::* const isOn_ =
      kind_ == Kind::camera ? &PreMeetingPreferences::cameraEnabled : &PreMeetingPreferences::micEnabled;
  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> wishes_ = preMeetingPreferencesProvider();
  AppSwitch* toggle_ = nullptr;
};

El heading(const char* symbol, const std::string& title) {
  return row(8, {icon(symbol, 18).css("secondary"), text(title, "strong")});
}

El audioPane(DeviceRights rights) {
  return column(16, {heading("volume_up", texts.room_audioSettings),
                     column(6, {make<DeviceSelect>(Kind::speaker), automaticDeviceNote(Kind::speaker)}),
                     column(6, {make<DeviceSelect>(Kind::microphone), automaticDeviceNote(Kind::microphone)}),
                     make<DeviceSwitch>(Kind::microphone, rights.microphone)});
}

El videoPane(DeviceRights rights, bool isWide, bool hasBackgrounds) {
  const El picture = make<OwnPicture>();
  const El pane = column(16, {heading("videocam", texts.room_videoSettings), make<DeviceSelect>(Kind::camera, false),
                              make<DeviceSwitch>(Kind::camera, rights.camera), picture});
  // In a narrow window the picture moves from the end to index 1, just below the heading, so that
  // the order is heading, picture, select, switch.
  if (!isWide) gtk_box_reorder_child(pane.as<GtkBox>(), picture, 1);
  // A wide dialog without backgrounds is the one form that leaves this out.
  if (!isWide || hasBackgrounds) pane.add(make<GalleryPageSizeDropdown>(texts.room_maxTilesPerScreen));
  if (hasBackgrounds) pane.add({heading("wallpaper", texts.room_background), make<BackgroundEffectGrid>(3)});
  return pane;
}

El titleBar(const std::function<void()>& close) {
  const El sign = row(0, {icon("tune", 18)}).css("device-settings-sign").align(kStart, kCenter);
  return row(12, {sign, text(texts.room_deviceSettings, "subtitle").expand(),
                  iconButton("close", texts.commonClose, "", close, 20).id("close-device-settings")})
      .css("device-settings-head");
}

}  // namespace

void showDeviceSettings(GtkWidget* context, DeviceRights rights, bool dark) {
  constexpr int kWithBackgrounds = 820, kWithout = 460, kAudio = 300, kHighest = 620, kEdge = 24;
  auto& layers = Layers::of(context);
  // Taken before the layer is opened, since the title bar, which is part of the layer's content,
  // needs it for its button.
  const auto close = layers.closeNext();
  // Both are read once, so the panes keep the arrangement they had on opening. place() below works
  // out position and size from the window it is given.
  const bool isWide = isWideLayout(), hasBackgrounds = backgroundsOfferedProvider()->state();
  const El video = videoPane(rights, isWide, hasBackgrounds);
  El body;
  if (isWide && hasBackgrounds) {
    body = row(0, {scroll(video.css("device-pane")).expand(true, true), divider(),
                   scroll(audioPane(rights).css("device-pane")).size(kAudio, -1).expand(false, true)});
  } else {
    body = scroll(column(24, {audioPane(rights), video}).css("device-pane"));
    // A scrolled window does not by itself ask for the height of what it holds. With this it does,
    // up to its limits, and measure() in place() gets a height that fits the content.
    gtk_scrolled_window_set_propagate_natural_height(body.as<GtkScrolledWindow>(), TRUE);
  }
  const El handle = row(0).css("sheet-handle").align(kCenter).visible(!isWide);
  const El card = column(0, {handle, titleBar(close), divider(), body.expand(true, true)})
                      .css("modal device-settings")
                      .css("dark", dark)
                      .role(ATK_ROLE_DIALOG)
                      .label(texts.room_deviceSettings)
                      .id("device-settings");
  // Centres the dialog and keeps 24 free on each side. With backgrounds, a window of 1280 by 720
  // gives 820 by 620 at (230, 50), and one of 800 by 600 gives 752 by 552 at (24, 24). Without
  // them the height is that of the content, up to 620.
  const auto place = [=](Size window, El content) -> Rect {
    if (isBottomSheet(content)) return placeBottomSheet(window, content, .9);
    const int width = std::min(hasBackgrounds ? kWithBackgrounds : kWithout, window.width - 2 * kEdge);
    const int wanted = hasBackgrounds ? kHighest : std::min(kHighest, measure(content, width).height);
    const int height = std::min(wanted, window.height - 2 * kEdge);
    return {(window.width - width) / 2, (window.height - height) / 2, width, height};
  };
  layers.open({.content = isWide ? card : bottomSheet(card),
               .place = place,
               .barrier = "dim",
               .dismiss = close,
               .owner = context});
}

}  // namespace app
