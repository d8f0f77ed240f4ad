#include "host/loopback_camera.h"

#include <libyuv.h>
#include <linux/videodev2.h>

#include <algorithm>
#include <cstring>
#include <string_view>

namespace zunaro {
namespace {

constexpr char kOwnLabel[] = "QARN Background Camera";
constexpr int kDevices = 64;
constexpr size_t kPixels = LoopbackCamera::kWidth * LoopbackCamera::kHeight, kBytes = kPixels * 3 / 2;

bool isLoopback(const v4l2_capability& device) {
  const auto* card = reinterpret_cast<const char*>(device.card);
  const std::string_view label(card, strnlen(card, sizeof device.card));
  return label.contains("Dummy") || label.contains("loopback") || label.contains(kOwnLabel);
}

}  // namespace

std::unique_ptr<LoopbackCamera> LoopbackCamera::find(const DeviceCalls& calls) {
  for (int number = 0; number < kDevices; ++number) {
    const std::string path = "/dev/video" + std::to_string(number);
    const int fd = calls.open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    if (fd < 0) continue;
    std::unique_ptr<LoopbackCamera> camera(new LoopbackCamera(calls, path, fd));
    if (camera->prepare()) return camera;
  }
  return nullptr;
}

std::string LoopbackCamera::hint() {
  return std::string(
             "Custom video source unavailable and no V4L2 loopback device found.\n"
             "Install and load the fallback with:\n"
             "  sudo apt install v4l2loopback-dkms\n"
             "  sudo modprobe v4l2loopback devices=1 video_nr=20 card_label=\"") +
         kOwnLabel + "\" exclusive_caps=1";
}

bool LoopbackCamera::prepare() const {
  v4l2_capability device{};
  if (calls_.ioctl(fd_, VIDIOC_QUERYCAP, &device) < 0 || !isLoopback(device)) return false;
  v4l2_format format{};
  format.type = V4L2_BUF_TYPE_VIDEO_OUTPUT;
  auto& picture = format.fmt.pix;
  picture.width = picture.bytesperline = kWidth;
  picture.height = kHeight;
  picture.pixelformat = V4L2_PIX_FMT_YUV420;
  picture.field = V4L2_FIELD_NONE;
  picture.sizeimage = kBytes;
  picture.colorspace = V4L2_COLORSPACE_SMPTE170M;
  return calls_.ioctl(fd_, VIDIOC_S_FMT, &format) >= 0;
}

media::Tap LoopbackCamera::show(media::VideoTrack& track) const {
  // Nobody can open the device before its first picture, and the real camera may still be off. So it gets a black one.
  std::vector<uint8_t> bytes(kBytes, 128);
  std::fill_n(bytes.begin(), kPixels, 16);
  calls_.write(fd_, bytes.data(), kBytes);
  return track.tap([this, bytes = std::move(bytes)](const media::FramePtr& frame) mutable {
    const auto& [width, height, plane, stride, time] = *frame;
    uint8_t *y = bytes.data(), *u = y + kPixels, *v = u + kPixels / 4;
    libyuv::I420Scale(plane[0], stride[0], plane[1], stride[1], plane[2], stride[2], width, height, y, kWidth, u,
                      kWidth / 2, v, kWidth / 2, kWidth, kHeight, libyuv::kFilterNone);
    calls_.write(fd_, y, kBytes);  // a picture that isn't taken is left out
  });
}

}  // namespace zunaro
