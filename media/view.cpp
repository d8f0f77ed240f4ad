#include "media/view.h"

#include <libyuv.h>

#include <algorithm>
#include <utility>

#include "media/scale.h"

namespace media {

View::View(std::shared_ptr<VideoTrack> track, std::function<void()> fresh)
    : track_(std::move(track)),
      fresh_(std::move(fresh)),
      tap_(track_->tap([this](const FramePtr& frame) { take(frame); })) {}

View::~View() { track_->showIn(this, 0, 0); }

void View::setArea(int width, int height, Fit fit, bool mirrored) {
  {
    const std::lock_guard lock(mutex_);
    if (width == width_ && height == height_ && fit == fit_ && mirrored == mirrored_) return;
    width_ = width, height_ = height, fit_ = fit, mirrored_ = mirrored;
    if (frame_) convert(*frame_);  // a still picture has to follow, too
  }
  track_->showIn(this, width, height);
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

void View::convert(const Frame& frame) {
  if (width_ < 2 || height_ < 2) return;  // not on screen
  const double across = double(width_) / frame.width, down = double(height_) / frame.height;
  const double zoom = fit_ == Fit::cover ? std::max(across, down) : std::min(across, down);
  const int width = std::clamp(int(frame.width * zoom + 0.5), 2, width_);
  const int height = std::clamp(int(frame.height * zoom + 0.5), 2, height_);
  // What is seen of it, on even positions because colours have half the size.
  const int seenWidth = std::min(frame.width, int(width / zoom + 0.5) & ~1);
  const int seenHeight = std::min(frame.height, int(height / zoom + 0.5) & ~1);
  const int left = (frame.width - seenWidth) / 2 & ~1, top = (frame.height - seenHeight) / 2 & ~1;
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
    spare_ = std::make_shared<Picture>(Picture{width, height, 4 * width});
    spare_->pixels = std::make_unique_for_overwrite<uint32_t[]>(width * height);
  }
  uint32_t* pixels = spare_->pixels.get();
  libyuv::I420ToARGB(from[0], stride[0], from[1], stride[1], from[2], stride[2],
                     reinterpret_cast<uint8_t*>(pixels), spare_->stride, width, height);
  for (int y = 0; mirrored_ && y < height; ++y)
    std::reverse(pixels + y * width, pixels + (y + 1) * width);
  spare_->shape = double(frame.width) / frame.height;
  std::swap(picture_, spare_);
}

}  // namespace media
