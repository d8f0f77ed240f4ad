#include "media/capture/camera.h"

#include <fmt/format.h>

#include <utility>

#include "media/capture/pictures.h"

namespace media {
namespace {

// The first of these that the camera offers. Over USB 2, raw pictures of 1280x720 come at 10 per
// second only.
std::string decoding(const Device& camera, const PictureFormat& format) {
  const auto size = fmt::format("width={},height={}", format.width, format.height);
  if (!camera.device)
    return fmt::format("capsfilter caps=video/x-raw,format=I420,{},framerate={}/1 ! ", size, format.fps);
  const std::pair<std::string, const char*> kinds[] = {
      {fmt::format("video/x-raw,{},framerate=[{}/1,60/1]", size, format.fps), ""},
      {fmt::format("image/jpeg,{},framerate=[{}/1,60/1]", size, format.fps), "jpegdec ! "},
      {"video/x-raw,framerate=[15/1,60/1]", ""},
      {"image/jpeg", "jpegdec ! "},
  };
  GstCaps* offered = gst_device_get_caps(camera.device.get());
  std::string chosen;
  for (const auto& [kind, decode] : kinds) {
    GstCaps* wanted = gst_caps_from_string(kind.c_str());
    if (chosen.empty() && gst_caps_can_intersect(offered, wanted))
      chosen = fmt::format("capsfilter caps=\"{}\" ! {}", kind, decode);
    gst_caps_unref(wanted);
  }
  gst_caps_unref(offered);
  return chosen;
}

}  // namespace

Camera::Camera(std::function<void(const DeviceError&)> lost, std::string trackId)
    : lost_(std::move(lost)), track_(VideoTrack::create(std::move(trackId), gate_)) {}

Camera::~Camera() { turnOff(); }

app::Task<void> Camera::turnOn(Device device, PictureFormat format) {
  const bool same = pipeline_ && device == device_ && format == format_;
  if (!same) close();
  device_ = std::move(device);
  format_ = format;
  gate_->open();
  if (!same)
    co_await open();
  else if (opening_)
    co_await opening_->future();
}

app::Future<void> Camera::open() try {
  pipeline_ =
      takePictures(device_.open(), decoding(device_, format_), {format_.width, format_.height, format_.fps}, track_);
  // Whoever waited for the former device waits for this one.
  if (!opening_) opening_.emplace();
  pipeline_->start([this] { std::exchange(opening_, std::nullopt)->complete(); },
                   [this](const DeviceError& error) {
                     const auto waiting = std::exchange(opening_, std::nullopt);
                     turnOff();
                     if (waiting)
                       waiting->fail(error);
                     else
                       lost_(error);
                   },
                   closed_[device_.id]);
  return opening_->future();
} catch (const DeviceError&) {
  turnOff();
  throw;
}

void Camera::close() {
  if (pipeline_) closed_[device_.id] = pipeline_->end();
  pipeline_.reset();
}

void Camera::turnOff() {
  gate_->close();
  close();
  if (const auto waiting = std::exchange(opening_, std::nullopt)) waiting->complete();
}

}  // namespace media
