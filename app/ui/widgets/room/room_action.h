// What the user asks of the meeting, and hears of only when it fails.
#pragma once

#include "media/devices.h"
#include "ui/widgets/common/common.h"

namespace app {

/// What went wrong with a camera or a microphone; or `otherwise`, if that explains nothing.
std::string deviceErrorText(const media::DeviceError& error, const std::string& otherwise);

/// Ends with the component that shows the failure.
Task<void> runRoomAction(ui::Component& owner, Task<void> action, std::string failure);

// The user's own microphone and camera, as long as the host allows them.
Task<void> turnOnMicrophone(ui::Component& owner);
Task<void> turnOnCamera(ui::Component& owner);
Task<void> toggleMicrophone(ui::Component& owner);
Task<void> toggleCamera(ui::Component& owner);

}  // namespace app
