// The pictures that the desktop sends of what its user picked, from PipeWire itself: GStreamer's
// element for it loses the size and what part of the picture is the window.
#pragma once

#include <memory>

#include "media/tracks.h"
#include "toolkit/async/task.h"

namespace media {

class DesktopStream {
 public:
  /// Takes the connection `fd`. While nothing moves, the last picture comes again five times a
  /// second. Completes `first` with the first picture, and `over` when no more will come.
  DesktopStream(int fd, unsigned node, int fps, std::shared_ptr<VideoTrack> to, app::Completer<void> first,
                app::Completer<void> over);
  /// Once this returns, no picture comes any more.
  ~DesktopStream();
  DesktopStream(const DesktopStream&) = delete;

 private:
  struct Flow;
  const std::unique_ptr<Flow> flow_;
};

}  // namespace media
