// The pictures of a track as they are drawn: in the size they have on the screen, ready for cairo.
#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "media/tracks.h"

namespace media {

/// Pictures are cropped, scaled and converted once each, on the thread that brings them; drawing
/// only copies pixels.
class View {
 public:
  enum class Fit {
    cover,    // fills the area, and loses what doesn't fit
    contain,  // is seen whole, and may be smaller than the area
  };
  /// Which part of the picture is seen: `x` and `y` are its middle, from 0 to 1.
  struct Zoom {
    double scale = 1, x = .5, y = .5;
    bool operator==(const Zoom&) const = default;
  };
  struct Picture {
    int width = 0, height = 0, stride = 0;
    int radius = 0;                      // of the corners: only there it can be seen through
    std::unique_ptr<uint32_t[]> pixels;  // as CAIRO_FORMAT_ARGB32
    double shape = 0;                    // of the whole, before cropping: its width / its height
  };

  /// `fresh` is called on any thread when there is something new to draw.
  View(std::shared_ptr<VideoTrack> track, std::function<void()> fresh);
  ~View();
  View(const View&) = delete;

  struct Area {
    int width = 0, height = 0, radius = 0;  // in device pixels
    Fit fit = Fit::cover;
    bool mirrored = false;
    Zoom zoom = {};
    bool operator==(const Area&) const = default;
  };
  /// Nothing is converted before this is called. Main thread.
  void setArea(const Area& area);
  /// Null before the first one.
  std::shared_ptr<const Picture> picture() const;

 private:
  void take(const FramePtr& frame);
  void convert(const Frame& frame);

  const std::shared_ptr<VideoTrack> track_;
  const std::function<void()> fresh_;
  mutable std::mutex mutex_;  // guards what follows
  Area area_;
  FramePtr frame_;
  std::shared_ptr<Picture> picture_, spare_;
  std::unique_ptr<FrameBuffer> scaled_;
  Tap tap_;  // destroyed first
};

}  // namespace media
