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

/// All that is asked of the kernel.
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

  /// The first one that takes our pictures; null if there is none.
  static std::unique_ptr<LoopbackCamera> find(const DeviceCalls& calls);
  /// What to do about that, for people.
  static std::string hint();

  ~LoopbackCamera() { calls_.close(fd_); }
  LoopbackCamera(const LoopbackCamera&) = delete;

  const std::string& path() const { return path_; }
  /// Stretched to the device's size, as long as the tap lives, which must go first.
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
