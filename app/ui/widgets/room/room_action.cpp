#include "ui/widgets/room/room_action.h"

namespace app {

std::string deviceErrorText(const media::DeviceError& error, const std::string& otherwise) {
  using enum media::DeviceError::Reason;
  switch (error.reason) {
    case busy:
      return texts.room_deviceInUse;
    case denied:
      return texts.room_devicePermissionDenied;
    case gone:
      return texts.room_deviceNotFound;
    case silent:
    case failed:
      break;
  }
  return otherwise;
}

Task<void> runRoomAction(ui::Component& owner, Task<void> action, std::string failure) {
  try {
    co_await action;
  } catch (const media::DeviceError& error) {
    showAppToast(owner.root(), deviceErrorText(error, failure));
  } catch (const std::exception& error) {
    g_warning("Room action failed: %s", error.what());
    showAppToast(owner.root(), failure);
  }
}

}  // namespace app
