// Shows which camera, microphone or speakers are used, and lets the user choose others. It follows what is plugged in
// and out, and what is chosen elsewhere.
#pragma once

#include "providers/devices/local_media_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

class DeviceSelect : public ui::Component {
 public:
  /// `hasDefault`: one may leave the choice to the system. `name`: another word for the kind, on the same line.
  explicit DeviceSelect(Device::Kind kind, bool hasDefault = true, const std::string& name = "");

 private:
  void refresh();
  Task<void> open();
  Task<void> choose(std::string id);
  Task<void> chooseSpeakers(std::string id);

  const Device::Kind kind_;
  const bool hasDefault_;
  const std::string name_;
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  const std::shared_ptr<ValueNotifier<PreMeetingPreferences>> wishes_ = preMeetingPreferencesProvider();
  std::shared_ptr<DeviceLists::Notifier> devices_;
  ui::El field_, current_;
};

/// A note that the system chooses, shown while no microphone or speakers are chosen.
ui::El automaticDeviceNote(Device::Kind kind);

}  // namespace app
