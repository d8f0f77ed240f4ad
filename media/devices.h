// Cameras, microphones and speakers, as the desktop names them.
#pragma once

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "toolkit/async/task.h"

typedef struct _GstBus GstBus;
typedef struct _GstDevice GstDevice;
typedef struct _GstDeviceProvider GstDeviceProvider;
typedef struct _GstElement GstElement;

namespace media {

struct Device {
  enum class Kind { camera, microphone, speaker };

  Kind kind{};
  std::string id;     // stays the same when the device is plugged in again: remember this
  std::string group;  // shared by the parts of one device, as of a headset; may be empty
  std::string name;   // for people
  bool isDefault = false;
  // One of these opens it: what the desktop lists, or elements as gst-launch-1.0 understands them.
  std::shared_ptr<GstDevice> device;
  std::string elements;

  GstElement* open() const;  // throws DeviceError
  bool operator==(const Device& other) const { return kind == other.kind && id == other.id; }
};

/// Why a device, a screen or a window gives no picture or sound.
struct DeviceError : std::runtime_error {
  enum class Reason {
    gone,    // no such device, or it went away while in use
    busy,    // another program has it
    denied,  // this user may not open it
    silent,  // opened, but nothing came within 5 seconds
    failed,
  };
  DeviceError(Reason why, const std::string& text) : std::runtime_error(text), reason(why) {}
  Reason reason;
};

class SoundServer;

/// After an update of the system, GStreamer looks through all its plug-ins for seconds. Begun early, that happens in
/// the background, and whoever wants devices or films waits until it is done; otherwise the window waits with them.
void prepareDevices();
app::Task<void> devicesPrepared();

/// Main thread, one at a time.
class Devices {
 public:
  /// `changed` is called when a device came, went, or became the default one. The test devices are
  /// a moving picture and a quiet tone, for machines without a camera or a microphone.
  explicit Devices(std::function<void()> changed, bool withTestDevices = false);
  ~Devices();
  Devices(const Devices&) = delete;

  /// The default one is first. Microphones never include what the speakers play.
  std::vector<Device> list(Device::Kind kind) const;

 private:
  void listSoundAnew();

  std::function<void()> changed_;
  const bool withTestDevices_;
  std::vector<GstDeviceProvider*> providers_;
  std::vector<GstBus*> buses_;
  std::unique_ptr<SoundServer> soundServer_;
};

}  // namespace media
