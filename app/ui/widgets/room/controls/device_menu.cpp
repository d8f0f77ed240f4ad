/*
 * Turns device lists, the user's wishes and what is in use into menu rows, and shows them beside
 * the widget that opens the menu. The list builders make no widgets and read no providers. The
 * show functions give the menu a function that reads the providers and calls a builder, and the
 * menu calls it again when something it watches changes. A pressed row closes the menu with its
 * DeviceChoice as the answer. Nothing is switched here: the caller has to act on that answer.
 */
#include "ui/widgets/room/controls/device_menu.h"

#include "providers/devices/backgrounds_provider.h"
#include "toolkit/widgets/list.h"

using namespace ui;

namespace app {

using Kind = DeviceChoice::Kind;

// Appends a heading, a row for the system's default and a row for each device. `chosen` is the
// wish and is empty for the default; `used` is what runs now, if anything does. A chosen device
// that is missing from the list, with nothing in use, leaves every row unchecked.
static void addSound(DeviceChoices& choices, Kind kind, const std::string& heading, const std::string& noun,
                     const DeviceList& devices, const std::optional<std::string>& chosen,
                     const std::optional<Device>& used) {
  // Without devices there isn't even a heading. This must also come before front(), which needs an
  // element.
  if (devices.empty()) return;
  // A device that wasn't chosen is in use: it replaces one that is away, or belongs to the other half of a headset.
  const std::string wanted = chosen.value_or(devices.front().id);
  // With devices A and B and no wish, `wanted` is A. If B is in use, the default row loses its
  // check and gets the hint, and B is checked instead. If A or nothing is in use, the default row
  // has the check and no device has one, as an empty `chosen` equals no id.
  const bool isAutomatic = used && used->id != wanted;
  choices.push_back({.label = heading});
  choices.push_back({.kind = kind,
                     .label = texts.room_sameAsSystem,
                     .checked = !chosen && !isAutomatic,
                     .hint = isAutomatic ? texts.room_deviceAutomatic : ""});
  for (const auto& device : devices) {
    choices.push_back({.kind = kind,
                       .id = device.id,
                       .label = DeviceService::menuLabel(device, devices, noun),
                       .checked = isAutomatic ? device == *used : chosen == device.id});
  }
}

DeviceChoices microphoneChoices(const DeviceList& microphones, const DeviceList& speakers,
                                const PreMeetingPreferences& wishes, const LocalMediaState& used, MicMode mode) {
  DeviceChoices choices;
  addSound(choices, Kind::microphone, texts.room_selectMicrophone, texts.room_microphone, microphones,
           wishes.micDeviceId, used.microphone);
  addSound(choices, Kind::speakers, texts.room_selectSpeaker, texts.room_speaker, speakers, wishes.audioOutputDeviceId,
           used.speakers);
  choices.push_back({.label = texts.room_micModes});
  for (const auto [each, label] : {std::pair(MicMode::noiseRemoval, &texts.room_micModeNoiseRemoval),
                                   std::pair(MicMode::originalSound, &texts.room_micModeOriginalSound)}) {
    choices.push_back({.kind = Kind::micMode, .label = *label, .checked = each == mode, .mode = each});
  }
  // The id isn't a device here but the page of the settings to open.
  choices.push_back({.kind = Kind::settings, .id = "audio", .label = texts.room_audioSettings});
  return choices;
}

// Cameras have no row for the system's default. The check follows the camera in use, not a wish.
DeviceChoices cameraChoices(const DeviceList& cameras, const LocalMediaState& used, const BackgroundEffect& effect,
                            bool mayBlur) {
  DeviceChoices choices;
  // Only the heading depends on there being a camera; the settings row is added in any case.
  if (!cameras.empty()) choices.push_back({.label = texts.room_selectCamera});
  for (const auto& camera : cameras) {
    choices.push_back({.kind = Kind::camera,
                       .id = camera.id,
                       .label = DeviceService::menuLabel(camera, cameras, texts.room_camera),
                       .checked = used.camera == camera});
  }
  const bool isBlurred = effect.type == BackgroundEffect::Type::blur;
  // Without `mayBlur`, the row is there just as long as the blur is on. An effect of another type
  // leaves it unchecked.
  if (mayBlur || isBlurred)
    choices.push_back({.kind = Kind::blur, .label = texts.room_tileBlurBackground, .checked = isBlurred});
  choices.push_back({.kind = Kind::settings, .id = "video", .label = texts.room_videoSettings});
  return choices;
}

namespace {

// The open menu. Its constructor adds no rows itself: they come from refresh(), which the watches
// call. A press answers through `close_`.
class DeviceMenu : public Component {
 public:
  DeviceMenu(std::function<DeviceChoices()> choices, Close<DeviceChoice> close)
      : choices_(std::move(choices)), close_(std::move(close)) {
    setRoot(column(0));
    // Takes whatever a provider passes and ignores it, so one function serves providers with
    // different states; refresh() reads everything anew.
    const auto follow = [this](auto&&...) { refresh(); };
    watch(root(), audioInputDevicesProvider(), follow);
    watch(root(), audioOutputDevicesProvider(), follow);
    watch(root(), videoInputDevicesProvider(), follow);
    watch(root(), localMediaProvider(), follow);
    watch(root(), backgroundsOfferedProvider(), follow);
  }

 private:
  void refresh() {
    // The label is part of the key because headings and microphone modes have no id and would
    // otherwise share one. The check and the hint are left out, so a row that merely gains a check
    // keeps its key.
    const auto key = [](const DeviceChoice& choice) { return std::tuple(choice.kind, choice.id, choice.label); };
    showItems(root(), choices_(), key, [this](const DeviceChoice& choice) { return row(choice); });
  }
  // The handlers below copy the choice and `close_`: the list that the choice belongs to is a
  // temporary of refresh() and is gone before anybody presses.
  El row(const DeviceChoice& choice) {
    if (choice.kind == Kind::heading) return text(choice.label, "menu-heading");
    const El content = ui::row(12, {text(choice.label).expand()});
    if (!choice.hint.empty()) content.add(text(choice.hint, "menu-hint"));
    if (choice.kind == Kind::blur) {
      // The switch's new value is ignored. Switch and row give the same answer, whose `checked` is
      // the state before the press.
      const El toggle =
          make<AppSwitch>(choice.label, choice.checked, [close = close_, choice](bool) { close(choice); });
      gtk_widget_set_can_focus(toggle, FALSE);  // the row is for the keyboard
      content.add(toggle);
    } else if (choice.checked) {
      content.add(ui::row(0, {icon("check", 12)}).css("menu-check").align(kEnd, kCenter));
    }
    const El item = pressable(content, choice.label, "menu-item", [close = close_, choice] { close(choice); });
    // The settings row leads to a page and has no state, so it is a plain menu item; the others
    // report theirs, also when unchecked.
    if (choice.kind == Kind::settings) return item.role(ATK_ROLE_MENU_ITEM);
    return setChecked(item.role(ATK_ROLE_CHECK_MENU_ITEM), choice.checked);
  }

  const std::function<DeviceChoices()> choices_;
  const Close<DeviceChoice> close_;
};

// The parameters are taken by value so that they live in the coroutine while the menu is open.
// `build` moves `choices` away and can therefore make just one working menu.
Task<std::optional<DeviceChoice>> showDeviceMenu(El opener, std::function<DeviceChoices()> choices) {
  const MenuOptions options{
      .gap = 10, .anchor = anchorRectOf(opener), .css = "room-menu", .minWidth = 260, .maxWidth = 360};
  const auto build = [&](Close<DeviceChoice> close) { return make<DeviceMenu>(std::move(choices), std::move(close)); };
  co_return co_await showAnchoredContent<DeviceChoice>(opener, build, options);
}

}  // namespace

Task<std::optional<DeviceChoice>> showMicrophoneMenu(El opener) {
  // Captures nothing and reads the states at each call; copies taken at opening would leave the
  // rows as they were.
  return showDeviceMenu(opener, [] {
    return microphoneChoices(audioInputDevicesProvider()->state(), audioOutputDevicesProvider()->state(),
                             preMeetingPreferencesProvider()->state(), localMediaProvider()->state(),
                             micModeProvider()->state());
  });
}

// The speaker part of the microphone menu alone, under another heading and without modes or
// settings.
Task<std::optional<DeviceChoice>> showSpeakerMenu(El opener) {
  return showDeviceMenu(opener, [] {
    DeviceChoices choices;
    addSound(choices, Kind::speakers, texts.room_audioOutput, texts.room_speaker, audioOutputDevicesProvider()->state(),
             preMeetingPreferencesProvider()->state().audioOutputDeviceId, localMediaProvider()->state().speakers);
    return choices;
  });
}

Task<std::optional<DeviceChoice>> showCameraMenu(El opener) {
  return showDeviceMenu(opener, [] {
    return cameraChoices(videoInputDevicesProvider()->state(), localMediaProvider()->state(),
                         preMeetingPreferencesProvider()->state().backgroundEffect,
                         backgroundsOfferedProvider()->state());
  });
}

}  // namespace app
