// Shows which device is used, and lets the user choose another one.
#pragma once

#include "services/device_service.h"
#include "toolkit/widgets/ui.h"

namespace app {

class DeviceSelect : public ui::Component {
 public:
  /// `choose` gets the device's id; an empty one stands for the system's default.
  using Choose = std::function<Task<void>(std::string id)>;
  DeviceSelect(const char* id, const std::string& label, const char* icon, Choose choose);

  /// `chosen` is none for the system's default.
  void show(const DeviceList& devices, const std::optional<Device>& chosen);

 private:
  Task<void> open();

  const Choose choose_;
  DeviceList devices_;
  std::optional<Device> chosen_;
  ui::El field_, current_;
};

}  // namespace app
