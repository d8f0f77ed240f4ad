// An effect's pictures where the program hands them over through a virtual camera.
#pragma once

#include <memory>
#include <string>

#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace app {

/// What opens a device whose path follows. Tests have no such device, and put something else here.
inline std::string loopbackSource = "v4l2src device=";

/// What `device` shows, behind the gate of `camera`, with the device's path as its id. The device is open as long as
/// the result lives. Null if it gives nothing.
Task<std::shared_ptr<media::VideoTrack>> openLoopbackTrack(std::string device,
                                                           std::shared_ptr<media::VideoTrack> camera);

}  // namespace app
