/*
 * Builds a field that names the device in use and opens a list of others when pressed.
 * chosenDevice() and listOf() read the shared providers, choicesOf() makes rows of them, and the
 * id of the pressed row comes back through open() to choose(), which hands it to LocalMedia. None
 * of these steps writes to the field: the watches set up in the constructor call refresh(), so a
 * choice made elsewhere shows in the same way.
 */
#include "ui/widgets/settings/device_select.h"

#include "toolkit/widgets/list.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_action.h"

using namespace ui;

namespace app {

using Kind = Device::Kind;

namespace {

struct Look {
  const char *id, *icon;
  std::string name;
};
Look lookOf(Kind kind) {
  switch (kind) {
    case Kind::camera:
      return {"cameras", "videocam", texts.room_camera};
    case Kind::microphone:
      return {"microphones", "mic", texts.room_microphone};
    case Kind::speaker:
      break;
  }
  return {"speakers", "volume_up", texts.room_speaker};
}

std::shared_ptr<DeviceLists::Notifier> listOf(Kind kind) {
  const auto lists = deviceListsProvider();
  return kind == Kind::camera ? lists->cameras : kind == Kind::microphone ? lists->microphones : lists->speakers;
}

/// None: the system's default.
std::optional<Device> chosenDevice(Kind kind) {
  const LocalMediaState& used = localMediaProvider()->state();
  const PreMeetingPreferences& wishes = preMeetingPreferencesProvider()->state();
  if (kind == Kind::camera) return used.camera;
  // For microphone and speakers the wish decides whether there is a choice. Without an id in the
  // wishes the result is empty even if a device is in use, and that makes the system's row the
  // marked one.
  if (kind == Kind::microphone) return wishes.micDeviceId ? used.microphone : std::nullopt;
  return wishes.audioOutputDeviceId ? used.speakers : std::nullopt;
}

struct Choice {
  std::string id, label;
  bool isChosen;
  bool operator==(const Choice&) const = default;
};
// The empty id stands for the system's default. With a default, two microphones and no choice
// there are three rows, and the first is marked, as an empty optional equals no device.
std::vector<Choice> choicesOf(Kind kind, bool hasDefault, const std::string& name) {
  const auto chosen = chosenDevice(kind);
  const DeviceList& devices = listOf(kind)->state();
  std::vector<Choice> choices;
  if (hasDefault) choices.push_back({"", texts.room_sameAsSystem, !chosen});
  for (const Device& device : devices)
    choices.push_back({device.id, DeviceService::menuLabel(device, devices, name), chosen == device});
  return choices;
}

/// Follows what is plugged in and out while it is open.
El choiceList(Kind kind, bool hasDefault, const std::string& name, Close<std::string> close) {
  const El list = column(0);
  const auto follow = [=](auto&&...) {
    const auto choices = choicesOf(kind, hasDefault, name);
    // With a default there is at least one row, so this concerns lists without one, such as the
    // camera's. open() takes the empty answer as no choice.
    if (choices.empty()) return close(std::nullopt);
    showItems(list, choices, &Choice::id, [close](const Choice& choice) {
      return detail::menuRow(choice.label, "", {.selected = choice.isChosen}, [close, id = choice.id] { close(id); });
    });
  };
  watch(list, listOf(kind), follow);
  watch(list, localMediaProvider(), follow);
  return list;
}

}  // namespace

DeviceSelect::DeviceSelect(Kind kind, bool hasDefault, const std::string& name)
    : kind_(kind),
      hasDefault_(hasDefault),
      name_(name.empty() ? lookOf(kind).name : name),
      devices_(listOf(kind)),
      current_(text("")) {
  const Look look = lookOf(kind);
  const El content = row(10, {icon(look.icon, 20), current_.expand(), icon("keyboard_arrow_down", 18)});
  field_ = pressable(content, name_, "device-select", [this] { return open(); })
               .tooltip(name_)
               .id(look.id)
               .role(ATK_ROLE_COMBO_BOX);
  const El caption = text(name_, "field-label");
  // Tests the argument, as name_ already holds the kind's own word when none was given.
  setRoot(name.empty() ? column(6, {caption, field_}) : row(16, {caption, field_.expand()}).css("device-line"));
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), devices_, follow);
  watch(root(), media_, follow);
  watch(root(), wishes_, follow);
}

void DeviceSelect::refresh() {
  const auto chosen = chosenDevice(kind_);
  const DeviceList& devices = devices_->state();
  const char* none = hasDefault_ && !devices.empty() ? texts.room_sameAsSystem : texts.settings_noDevicesFound;
  current_.text(chosen ? DeviceService::menuLabel(*chosen, devices, name_) : none);
  // The description is read back from the label, so the label's text must be set first. An empty
  // list disables the field, with or without a default.
  field_.description(gtk_label_get_text(current_.as<GtkLabel>())).enabled(!devices.empty());
}

Task<void> DeviceSelect::open() {
  const int width = gtk_widget_get_allocated_width(field_);
  const auto build = [this](Close<std::string> close) {
    return choiceList(kind_, hasDefault_, name_, std::move(close));
  };
  const auto choice = co_await showAnchoredContent<std::string>(
      field_, build, {.css = "device-choices", .minWidth = width, .maxWidth = width});
  // Tests whether there is an answer, not whether its text is empty: an empty id goes on to
  // choose() and means the system's default.
  if (choice) co_await choose(*choice);
}

Task<void> DeviceSelect::choose(std::string id) {
  switch (kind_) {
    case Kind::camera:
      return runRoomAction(*this, media_->switchCameraDevice(std::move(id)), texts.room_deviceSwitchFailed);
    case Kind::microphone:
      return runRoomAction(*this, media_->switchMicrophoneDevice(std::move(id)), texts.room_deviceSwitchFailed);
    case Kind::speaker:
      break;
  }
  // A coroutine may not use a plain return as the cases above do, so the part that awaits has a
  // function of its own.
  return chooseSpeakers(std::move(id));
}

Task<void> DeviceSelect::chooseSpeakers(std::string id) {
  co_await media_->switchAudioOutputDevice(std::move(id));  // which tells of a failure by itself
}

El automaticDeviceNote(Kind kind) {
  const El note = paragraph(texts.room_deviceAutomaticNote, "caption");
  const auto chosen =
      kind == Kind::microphone ? &PreMeetingPreferences::micDeviceId : &PreMeetingPreferences::audioOutputDeviceId;
  watch(note, preMeetingPreferencesProvider(), chosen, [note](const auto& id) { note.visible(!id); });
  return note;
}

}  // namespace app
