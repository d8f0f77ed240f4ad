// Which cameras, microphones and speakers there are, what to call them, and which to choose.
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "media/devices.h"
#include "toolkit/state/provider.h"

namespace app {

using media::Device;
using DeviceList = std::vector<Device>;

/// Always current: they follow what is plugged in and out. The system's default comes first.
class DeviceLists : public Lifetime {
 public:
  using Notifier = ValueNotifier<DeviceList>;
  const std::shared_ptr<Notifier> microphones = std::make_shared<Notifier>();
  const std::shared_ptr<Notifier> speakers = std::make_shared<Notifier>();
  const std::shared_ptr<Notifier> cameras = std::make_shared<Notifier>();

  /// At the first start after an update of the system it takes seconds to find any.
  Future<void> found() const { return found_; }

 private:
  Task<void> find();
  void refresh();
  std::optional<media::Devices> devices_;
  Timer settling_;
  const Future<void> found_ = start(find());
};
inline Provider<DeviceLists> deviceListsProvider{Keep::always};
inline Provider<DeviceLists::Notifier> audioInputDevicesProvider{[] { return deviceListsProvider()->microphones; }};
inline Provider<DeviceLists::Notifier> audioOutputDevicesProvider{[] { return deviceListsProvider()->speakers; }};
inline Provider<DeviceLists::Notifier> videoInputDevicesProvider{[] { return deviceListsProvider()->cameras; }};

enum class AudioDeviceKind {
  bluetooth,
  wiredHeadset,
  speaker,
  earpiece,
  builtIn,
  virtualDevice,
  displayAudio,
  external
};
enum class AudioOutputType { bluetooth, headphones, earpiece, speaker, other };

/// Plain functions on devices and their lists.
struct DeviceService {
  /// What a list shows: without the USB id, unless two devices would read the same.
  static std::string displayLabel(const Device& device, const DeviceList& list);
  /// The same, but a device without a name gets the `noun`, with a number if there are several devices.
  static std::string menuLabel(const Device& device, const DeviceList& list, const std::string& noun);

  static AudioDeviceKind audioKindOf(const Device& device);
  static AudioOutputType classifyAudioOutputDevice(const Device& output);
  /// Whether everybody in the room hears it, the microphone included.
  static bool isLoudspeaker(const Device& output);

  static std::optional<Device> pickPreferredAudioInput(const DeviceList& inputs);
  static std::optional<Device> pickPreferredAudioOutput(const DeviceList& outputs);
  /// The other half of a headset or sound card.
  static std::optional<Device> counterpartFor(const Device& device, const DeviceList& list);
  static bool sameAudioHardware(const Device& one, const Device& other);
  /// A microphone and speakers of the same hardware.
  static std::optional<std::pair<Device, Device>> matchedAudioPair(const DeviceList& inputs, const DeviceList& outputs);

  /// A camera that faces the user, as far as its name tells.
  static bool cameraLabelIsFront(const std::string& label);
  static std::optional<std::string> defaultCameraDeviceId(const DeviceList& cameras);
};

}  // namespace app
