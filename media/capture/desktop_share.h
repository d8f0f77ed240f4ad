// A screen or a window that the user picks in the desktop's own dialogue (xdg-desktop-portal).
// Under Wayland there is no other way: no program sees what another one shows.
#pragma once

#include <gio/gio.h>

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "media/capture/desktop_stream.h"
#include "media/devices.h"
#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

/// Whether this X11 display is XWayland, where screens can't be seen but in this way.
bool isXWayland();

/// One share, from the question to its end. Main thread only.
///
///   auto next = std::make_unique<DesktopShare>(track_, ended);
///   if (!co_await next->pick(window)) co_return;  // what is shared already stays so
///   share_ = std::move(next);
///   co_await share_->show();
class DesktopShare : public app::Lifetime {
 public:
  static constexpr int kFps = 15;

  /// `ended` is told when the share has ended after its first picture: the user stopped it on the
  /// desktop, the window was closed, the portal went away. It may destroy this.
  DesktopShare(std::shared_ptr<VideoTrack> to, std::function<void(const DeviceError&)> ended);
  /// Ends the share, and takes the dialogue away if the user is still being asked.
  ~DesktopShare();

  /// Asks the user; false: nothing was picked. The dialogue belongs to the X11 window `parent`, if
  /// there is one. Throws DeviceError. To be called once.
  app::Task<bool> pick(unsigned long parent = 0);
  /// Completes with the first picture of what was picked. Throws DeviceError.
  app::Task<void> show();

 private:
  using Variant = std::shared_ptr<GVariant>;

  app::Task<Variant> call(const char* interface, const char* method, GVariant* arguments, int* fd = nullptr);
  app::Task<Variant> ask(const char* method, std::function<GVariant*(const char* token)> arguments);
  app::Task<void> endWith(app::Future<void> stream);
  void onSignal(std::string_view name, std::string_view path, GVariant* values);
  void onEnd(const char* reason);

  const std::shared_ptr<VideoTrack> track_;
  std::function<void(const DeviceError&)> ended_;
  GDBusConnection* bus_ = nullptr;
  guint portal_ = 0, owner_ = 0;  // subscriptions
  std::string request_, session_;
  unsigned node_ = 0;                              // PipeWire's number of what was picked
  std::optional<app::Completer<Variant>> answer_;  // to the request, as long as it is awaited
  std::unique_ptr<DesktopStream> stream_;
  bool isOn_ = false;
};

}  // namespace media
