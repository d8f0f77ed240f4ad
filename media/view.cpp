/*
 * Turns the frames of a video track into pictures of the size they take up in an area: cropped,
 * scaled, mirrored if asked, and with rounded corners. A frame arrives through the tap, or the
 * last one is taken again when the area changes. Both ways lead through convert(), which needs the
 * mutex held and leaves its result in `picture_`. `fresh_` is called after the mutex is released,
 * so it may call picture() without a deadlock.
 */
#include "media/view.h"

#include <libyuv.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "media/scale.h"

namespace media {

// The tap is built last, so a frame that arrives at once finds the mutex and the other fields
// ready.
View::View(std::shared_ptr<VideoTrack> track, std::function<void()> fresh)
    : track_(std::move(track)),
      fresh_(std::move(fresh)),
      tap_(track_->tap([this](const FramePtr& frame) { take(frame); })) {}

View::~View() { track_->showIn(this, 0, 0); }

void View::setArea(const Area& area) {
  {
    const std::lock_guard lock(mutex_);
    // An equal area costs nothing: no conversion, no word to the track, no `fresh_`.
    if (area == area_) return;
    area_ = area;
    if (frame_) convert(*frame_);  // a still picture has to follow, too
  }
  // The track hears the zoomed size: 640 x 360 at scale 2 is reported as 1280 x 720.
  track_->showIn(this, int(area.width * area.zoom.scale), int(area.height * area.zoom.scale));
  fresh_();
}

std::shared_ptr<const View::Picture> View::picture() const {
  const std::lock_guard lock(mutex_);
  return picture_;
}

void View::take(const FramePtr& frame) {
  {
    const std::lock_guard lock(mutex_);
    frame_ = frame;
    convert(*frame);
  }
  fresh_();
}

/// The corners are rounded here, once: a mask for each drawing would cost more than the drawing itself.
static void roundCorners(View::Picture& picture) {
  const int radius = picture.radius;
  for (int y = 0; y < radius; ++y) {
    for (int x = 0; x < radius; ++x) {
      // The distance from the pixel's middle to the circle's, as a share from 0 to 1. With radius
      // 10, pixel (0, 0) is 13.4 away and gets 0, while (2, 3) is 9.92 away and gets 0.58.
      const double covered = std::clamp(radius + .5 - std::hypot(radius - x - .5, radius - y - .5), 0., 1.);
      // Further right the distance only shrinks, so the rest of this row is covered, too.
      if (covered == 1) break;
      const auto dim = [&](int left, int top) {
        uint32_t& pixel = picture.pixels[top * picture.width + left];
        uint32_t dimmed = 0;
        // Alpha and colours shrink together, because cairo wants colours already multiplied by
        // alpha.
        for (int bit = 0; bit < 32; bit += 8) dimmed |= uint32_t(covered * (pixel >> bit & 255) + .5) << bit;
        pixel = dimmed;
      };
      const int right = picture.width - 1 - x, bottom = picture.height - 1 - y;
      // The radius is at most half the shorter side, so the corners don't overlap and no pixel is
      // dimmed twice.
      dim(x, y), dim(right, y), dim(x, bottom), dim(right, bottom);
    }
  }
}

void View::convert(const Frame& frame) {
  if (area_.width < 2 || area_.height < 2) return;  // not on screen
  const double across = double(area_.width) / frame.width, down = double(area_.height) / frame.height;
  // A 640 x 480 frame covering 320 x 320 has ratios 0.5 and 0.67. The larger one wins, and 480 of
  // its 640 columns are seen, from column 80 on.
  const double zoom = area_.zoom.scale * (area_.fit == Fit::cover ? std::max(across, down) : std::min(across, down));
  const int width = std::clamp(int(frame.width * zoom + 0.5), 2, area_.width);
  const int height = std::clamp(int(frame.height * zoom + 0.5), 2, area_.height);
  // What is seen of it, on even positions because colours have half the size.
  const auto seen = [&](int whole, int shown) { return std::clamp(int(shown / zoom + 0.5) & ~1, 1, whole); };
  const int seenWidth = seen(frame.width, width), seenHeight = seen(frame.height, height);
  const auto begin = [](double middle, int whole, int seen) {
    // A middle close to the edge moves the part back inside the frame.
    return std::clamp(int(middle * whole) - seen / 2, 0, whole - seen) & ~1;
  };
  const int left = begin(area_.zoom.x, frame.width, seenWidth), top = begin(area_.zoom.y, frame.height, seenHeight);
  const auto at = [&](int plane) {
    const int half = plane ? 2 : 1;
    return frame.plane[plane] + top / half * frame.stride[plane] + left / half;
  };

  std::array<const uint8_t*, 3> from{at(0), at(1), at(2)};
  std::array<int, 3> stride = frame.stride;
  if (seenWidth != width || seenHeight != height) {
    if (!scaled_ || scaled_->width != width || scaled_->height != height)
      scaled_ = std::make_unique<FrameBuffer>(width, height, 0);
    scale({from, stride, seenWidth, seenHeight}, *scaled_);
    from = scaled_->plane;
    stride = scaled_->stride;
  }

  // The one drawn last is used again, unless somebody still draws it.
  if (!spare_ || spare_.use_count() > 1 || spare_->width != width || spare_->height != height) {
    spare_ = std::make_shared<Picture>(Picture{.width = width, .height = height, .stride = 4 * width});
    spare_->pixels = std::make_unique_for_overwrite<uint32_t[]>(width * height);
  }
  uint32_t* pixels = spare_->pixels.get();
  libyuv::I420ToARGB(from[0], stride[0], from[1], stride[1], from[2], stride[2], reinterpret_cast<uint8_t*>(pixels),
                     spare_->stride, width, height);
  for (int y = 0; area_.mirrored && y < height; ++y) std::reverse(pixels + y * width, pixels + (y + 1) * width);
  // A picture that leaves room around it comes less far into the area's corners.
  const int room = std::max(area_.width - width, area_.height - height) / 2;
  // In an area of 400 x 300 with radius 20, a picture of 400 x 280 has a room of 10 and keeps a
  // radius of 10.
  spare_->radius = std::clamp(area_.radius - room, 0, std::min(width, height) / 2);
  roundCorners(*spare_);
  spare_->shape = double(frame.width) / frame.height;
  std::swap(picture_, spare_);
}

}  // namespace media
