// A camera that other programs can open: a device of the kernel's v4l2loopback module.
#pragma once

#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <functional>
#include <memory>
#include <string>

#include "media/tracks.h"

namespace zunaro {

/// The system calls that the camera needs, so that tests can replace them.
struct DeviceCalls {
  std::function<int(const char* path, int flags)> open = [](const char* path, int flags) {
    return ::open(path, flags);
  };
  std::function<int(int fd, unsigned long request, void* data)> ioctl = [](int fd, unsigned long request, void* data) {
    return ::ioctl(fd, request, data);
  };
  std::function<ssize_t(int fd, const void* data, size_t size)> write = ::write;
  std::function<int(int fd)> close = ::close;
};

class LoopbackCamera {
 public:
  static constexpr int kWidth = 640, kHeight = 480;

  /// The first device that takes our pictures; null if there is none.
  static std::unique_ptr<LoopbackCamera> find(const DeviceCalls& calls);
  /// Tells people what to do if there is none.
  static std::string hint();

  ~LoopbackCamera() { calls_.close(fd_); }
  LoopbackCamera(const LoopbackCamera&) = delete;

  const std::string& path() const { return path_; }
  /// Shows the track's pictures, stretched to the device's size, until the tap is dropped. Drop it before the camera.
  media::Tap show(media::VideoTrack& track) const;

 private:
  LoopbackCamera(DeviceCalls calls, std::string path, int fd)
      : calls_(std::move(calls)), path_(std::move(path)), fd_(fd) {}
  bool prepare() const;

  const DeviceCalls calls_;
  const std::string path_;
  const int fd_;
};

}  // namespace zunaro
