// Which camera, microphone and speakers to use. The menu follows what is plugged in and out.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

struct DeviceChoice {
  enum class Kind { heading, microphone, speakers, micMode, camera, blur, settings };
  Kind kind = Kind::heading;
  std::string id;  // the device's, empty for the system's default; for settings, their page
  std::string label;
  bool checked = false;
  std::string hint = "";
  MicMode mode = {};
  bool operator==(const DeviceChoice&) const = default;
};
using DeviceChoices = std::vector<DeviceChoice>;

/// The rows, in their order.
DeviceChoices microphoneChoices(const DeviceList& microphones, const DeviceList& speakers,
                                const PreMeetingPreferences& wishes, const LocalMediaState& used, MicMode mode);
/// A blur can always be turned off, and on if the plan allows it.
DeviceChoices cameraChoices(const DeviceList& cameras, const LocalMediaState& used, const BackgroundEffect& effect,
                            bool mayBlur);

/// Beside the widget that opens it. Nothing is chosen if it is dismissed.
Task<std::optional<DeviceChoice>> showMicrophoneMenu(ui::El opener);
Task<std::optional<DeviceChoice>> showSpeakerMenu(ui::El opener);
Task<std::optional<DeviceChoice>> showCameraMenu(ui::El opener);

}  // namespace app
