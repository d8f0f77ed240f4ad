/*
 * Opens a virtual camera as a capture device and pushes each of its frames into a track derived
 * from the given camera. One object holds device, tap and track, and the returned pointer keeps
 * all three alive.
 */
#include "services/loopback_track.h"

#include <glib.h>

#include "media/capture/camera.h"

namespace app {
namespace {

constexpr media::PictureFormat kFormat{640, 480, 30};

void complain(const media::DeviceError& error) { g_warning("virtual camera: %s", error.what()); }

// The order of the fields matters: the tap needs the track and the device when it is made, and
// goes before them when the reader is destroyed.
struct Reader {
  const std::shared_ptr<media::VideoTrack> track;
  media::Camera device{complain, "virtual-camera"};
  media::Tap tap = device.track()->tap([to = track](const media::FramePtr& frame) { to->push(frame); });
};

}  // namespace

Task<std::shared_ptr<media::VideoTrack>> openLoopbackTrack(std::string device,
                                                           std::shared_ptr<media::VideoTrack> camera) {
  const auto reader = std::make_shared<Reader>(camera->processed(device));
  const media::Device source{.kind = media::Device::Kind::camera, .id = device, .elements = loopbackSource + device};
  try {
    co_await reader->device.turnOn(source, kFormat);
  } catch (const media::DeviceError& error) {
    complain(error);
    co_return nullptr;
  }
  // Points to the track but shares ownership of the whole reader, so the device closes with the
  // last user of the track.
  co_return std::shared_ptr<media::VideoTrack>(reader, reader->track.get());
}

}  // namespace app
