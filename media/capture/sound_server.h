// Notices what GStreamer's list of sound devices misses: that the sound server (PulseAudio, or
// PipeWire in its place) has been restarted, and that the user has made another device the default.
#pragma once

#include <functional>

#include "toolkit/async/task.h"

struct pa_context;
struct pa_glib_mainloop;

namespace media {

/// Main thread.
class SoundServer {
 public:
  /// `changed` is called when the devices should be listed anew.
  explicit SoundServer(std::function<void()> changed);
  ~SoundServer();
  SoundServer(const SoundServer&) = delete;

 private:
  void connect();
  void disconnect();
  void onState();

  const std::function<void()> changed_;
  pa_glib_mainloop* const loop_;
  pa_context* context_ = nullptr;
  bool wasAway_ = false;
  app::Timer settling_, retrying_;
};

}  // namespace media
