// What can be shown to others: whole screens, and windows. Of an X11 display. Main thread only.
#pragma once

#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "media/devices.h"
#include "media/gate.h"
#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class DesktopShare;
class Pipeline;

struct Surface {
  unsigned long window = 0;  // of a screen: the root window, of which it is a part
  bool isScreen = false;
  std::string name;
  int x = 0, y = 0, width = 0, height = 0;
  bool operator==(const Surface&) const = default;
};

/// Screens first, then the windows as the window manager lists them.
std::vector<Surface> surfaces();

class ScreenCapture {
 public:
  static constexpr int kFps = 15;

  /// `ended` is told when the shared window was closed, when the shared screen has gone or has another place or size,
  /// or when the capture broke.
  explicit ScreenCapture(std::function<void(const DeviceError&)> ended, std::string trackId = "screen");
  ~ScreenCapture();
  ScreenCapture(const ScreenCapture&) = delete;

  const std::shared_ptr<VideoTrack>& track() const { return track_; }
  bool isOn() const { return gate_->isOpen(); }
  /// The user is picking something in the desktop's own dialog.
  bool isAsking() const { return asking_ != nullptr; }

  /// Shows the surface with the pointer, in its own size, which may change. Completes with the first picture. Throws
  /// DeviceError.
  app::Task<void> start(Surface surface);
  /// The same with what the user picks in the desktop's own dialog, which belongs to the X11 window `parent`: the only
  /// way where isXWayland(). False if nothing was picked; what was shown before is shown on.
  app::Task<bool> startPicked(unsigned long parent);
  /// Once this returns, no picture passes any more.
  void stop();

 private:
  const std::function<void(const DeviceError&)> ended_;
  const std::shared_ptr<Gate> gate_ = std::make_shared<Gate>();
  const std::shared_ptr<VideoTrack> track_;
  std::unique_ptr<Pipeline> pipeline_;
  std::unique_ptr<DesktopShare> asking_, picked_;
  std::optional<app::Completer<void>> starting_;
  unsigned long window_ = 0;
};

}  // namespace media
