// What the user does in the meeting, and hears of only when it fails.
#pragma once

#include "media/devices.h"
#include "ui/widgets/common/common.h"

namespace app {

/// What went wrong with a camera or a microphone; or `otherwise`, if that explains nothing.
std::string deviceErrorText(const media::DeviceError& error, const std::string& otherwise);

/// Ends with the component that shows the failure.
Task<void> runRoomAction(ui::Component& owner, Task<void> action, std::string failure);

// The user's own microphone and camera, which the host may not allow to be turned on.
Task<void> turnOnMicrophone(ui::Component& owner);
Task<void> turnOffMicrophone(ui::Component& owner);
Task<void> toggleMicrophone(ui::Component& owner);
Task<void> turnOnCamera(ui::Component& owner);
Task<void> turnOffCamera(ui::Component& owner);
Task<void> toggleCamera(ui::Component& owner);
/// Blurs it, or shows it as it is.
Task<void> blurMyBackground(ui::Component& owner, bool blurred);

}  // namespace app
