/*
 * Turns the raw devices of the media layer into three observable lists, and answers questions
 * about single devices from their name, id and group alone. DeviceLists::find waits for the media
 * layer, then installs a watcher whose events start a short timer; when that fires, refresh reads
 * all three lists again. The functions of DeviceService keep no state. Those that choose audio
 * devices rest on audioKindOf, which guesses a kind from words in the name, so a change to its
 * table also shifts the rankings, the output types and the pairing.
 */
#include "services/device_service.h"

#include <algorithm>
#include <span>

#include "config/env_config.h"
#include "core/utils/pattern.h"
#include "core/utils/text.h"

using namespace std::chrono_literals;

namespace app {
namespace {

// Changes only A to Z. The bytes of other UTF-8 letters pass through, whatever the locale.
std::string lower(std::string text) {
  std::ranges::transform(text, text.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; });
  return text;
}

// Finds a word inside longer ones, too: "headphone" is in "headphones". The text must be in lower
// case already, like the words.
bool containsAny(const std::string& text, std::span<const char* const> words) {
  return std::ranges::any_of(words, [&](const char* word) { return text.contains(word); });
}

bool isBuiltIn(const Device& device) {
  constexpr const char* kWords[] = {"built-in", "builtin", "internal", "default"};
  return containsAny(lower(device.name), kWords);
}

// "USB Camera (1234:abcd)" becomes "USB Camera". The id must be at the end, and a name that is
// nothing but an id is kept, so that the label isn't empty.
std::string shortLabel(const Device& device) {
  static const Pattern usbId(R"(\s*\([0-9a-f]{4}:[0-9a-f]{4}\)\s*$)", Pattern::Case::ignored);
  const auto label = trimmed(device.name);
  const auto shorter = usbId.replace(label, "");
  return shorter.empty() ? label : shorter;
}

// A device of the best kind there is, preferably a built-in one.
std::optional<Device> pickByRanking(const DeviceList& list, std::span<const AudioDeviceKind> ranking) {
  // The kind outweighs everything else: a built-in device is only preferred among those of the
  // same kind, and after that the first in the list wins.
  for (const auto kind : ranking) {
    const auto isOfKind = [&](const Device& device) { return DeviceService::audioKindOf(device) == kind; };
    auto found =
        std::ranges::find_if(list, [&](const Device& device) { return isOfKind(device) && isBuiltIn(device); });
    if (found == list.end()) found = std::ranges::find_if(list, isOfKind);
    if (found != list.end()) return *found;
  }
  // Reached when no device is of a ranked kind, so a list that isn't empty still yields a choice.
  return list.empty() ? std::nullopt : std::optional(list.front());
}

// A client for the practice server runs on machines without devices, too.
bool offersTestDevices() {
  const auto& address = EnvConfig::current().apiBaseUrl;
  return address.contains("//127.0.0.1") || address.contains("//localhost");
}

}  // namespace

// Started by the initialiser of found_, the last member, so that the notifiers, the timer and
// devices_ exist before this touches them. Keep it last.
Task<void> DeviceLists::find() {
  co_await media::devicesPrepared();
  // A device that is plugged in appears part by part.
  devices_.emplace([this] { settling_.start(250ms, [this] { refresh(); }); }, offersTestDevices());
  // The callback above only reports changes, so the first lists are read here, before found()
  // completes.
  refresh();
}

// Uses devices_ unchecked, so it may only run once find has filled it.
void DeviceLists::refresh() {
  microphones->set(devices_->list(Device::Kind::microphone));
  speakers->set(devices_->list(Device::Kind::speaker));
  cameras->set(devices_->list(Device::Kind::camera));
}

// "USB Audio (1234:0001)" and "USB Audio (1234:0002)" both shorten to "USB Audio", so each is
// shown in full. The device itself is skipped by its id, as it would always match.
std::string DeviceService::displayLabel(const Device& device, const DeviceList& list) {
  const auto label = shortLabel(device);
  const bool isUnique = std::ranges::none_of(
      list, [&](const Device& other) { return other.id != device.id && shortLabel(other) == label; });
  return isUnique ? label : trimmed(device.name);
}

std::string DeviceService::menuLabel(const Device& device, const DeviceList& list, const std::string& noun) {
  if (!trimmed(device.name).empty()) return displayLabel(device, list);
  if (list.size() <= 1) return noun;
  const auto place = std::ranges::find(list, device.id, &Device::id);
  // The number is the place in the whole list, named devices included: a nameless second camera is
  // "Camera 2" even if the first has a name. A device that isn't in the list gets 1.
  return noun + " " + std::to_string(place == list.end() ? 1 : place - list.begin() + 1);
}

// The order of the lines settles names with several words: "Monitor of Built-in Audio" is virtual,
// not a display or built in, and "Built-in Speaker" is a speaker. A new word must be checked
// against the lines above it.
AudioDeviceKind DeviceService::audioKindOf(const Device& device) {
  using enum AudioDeviceKind;
  // The first line with a word from the device's name counts.
  static const std::pair<AudioDeviceKind, std::vector<const char*>> kWords[] = {
      {virtualDevice, {"monitor of", "loopback", "virtual", "stereo mix"}},
      {bluetooth, {"bluetooth", "airpods", "wireless"}},
      {wiredHeadset, {"headset", "headphone", "earbud", "earphone", "hands-free", "handsfree"}},
      {earpiece, {"earpiece", "receiver", "handset"}},
      {displayAudio, {"hdmi", "displayport", "display", "monitor"}},
      {speaker, {"speaker", "spk", "built-in output"}},
      {builtIn, {"built-in", "builtin", "internal", "default"}},
  };
  if (device.id.starts_with("bluez")) return bluetooth;  // often named only by its model
  const auto label = lower(device.name);
  for (const auto& [kind, words] : kWords)
    if (containsAny(label, words)) return kind;
  return external;
}

AudioOutputType DeviceService::classifyAudioOutputDevice(const Device& output) {
  switch (audioKindOf(output)) {
    case AudioDeviceKind::bluetooth:
      return AudioOutputType::bluetooth;
    case AudioDeviceKind::wiredHeadset:
      return AudioOutputType::headphones;
    case AudioDeviceKind::earpiece:
      return AudioOutputType::earpiece;
    case AudioDeviceKind::speaker:
    case AudioDeviceKind::builtIn:
    case AudioDeviceKind::displayAudio:
      return AudioOutputType::speaker;
    case AudioDeviceKind::virtualDevice:
    case AudioDeviceKind::external:
      break;
  }
  return AudioOutputType::other;
}

// An unrecognised output, such as "USB Audio", has the type `other` but is taken to be loud. A
// virtual one has that type too, and isn't.
bool DeviceService::isLoudspeaker(const Device& output) {
  return classifyAudioOutputDevice(output) == AudioOutputType::speaker ||
         audioKindOf(output) == AudioDeviceKind::external;
}

std::optional<Device> DeviceService::pickPreferredAudioInput(const DeviceList& inputs) {
  using enum AudioDeviceKind;
  constexpr AudioDeviceKind kRanking[] = {bluetooth, wiredHeadset, builtIn,      external,
                                          speaker,   earpiece,     displayAudio, virtualDevice};
  return pickByRanking(inputs, kRanking);
}

std::optional<Device> DeviceService::pickPreferredAudioOutput(const DeviceList& outputs) {
  using enum AudioDeviceKind;
  // Virtual outputs are left out, so one is only chosen through the fallback of pickByRanking.
  constexpr AudioDeviceKind kRanking[] = {bluetooth, wiredHeadset, speaker, earpiece, builtIn, displayAudio, external};
  return pickByRanking(outputs, kRanking);
}

// `list` should hold the opposite kind of device, as the first with the same group is taken, even
// the device itself. An empty group means unknown and must not match another empty one.
std::optional<Device> DeviceService::counterpartFor(const Device& device, const DeviceList& list) {
  const auto found = std::ranges::find(list, device.group, &Device::group);
  return device.group.empty() || found == list.end() ? std::nullopt : std::optional(*found);
}

// Names help out where groups don't: "Internal Microphone" and "Built-in Output" belong together
// without any.
bool DeviceService::sameAudioHardware(const Device& one, const Device& other) {
  return (!one.group.empty() && one.group == other.group) || (isBuiltIn(one) && isBuiltIn(other));
}

std::optional<std::pair<Device, Device>> DeviceService::matchedAudioPair(const DeviceList& inputs,
                                                                         const DeviceList& outputs) {
  using enum AudioDeviceKind;
  // Ranks by the microphone's kind alone. Unlike in pickPreferredAudioInput, external comes before
  // built-in, so a USB device with both halves beats the computer's own pair.
  constexpr AudioDeviceKind kRanking[] = {bluetooth, wiredHeadset, external,     builtIn,
                                          speaker,   earpiece,     displayAudio, virtualDevice};
  for (const auto kind : kRanking)
    for (const auto& input : inputs)
      for (const auto& output : outputs)
        if (audioKindOf(input) == kind && sameAudioHardware(input, output)) return std::pair(input, output);
  return std::nullopt;
}

// A name without any of these words counts as front, an empty one included.
bool DeviceService::cameraLabelIsFront(const std::string& label) {
  constexpr const char* kWords[] = {"back", "rear", "environment"};
  return !containsAny(lower(label), kWords);
}

std::optional<std::string> DeviceService::defaultCameraDeviceId(const DeviceList& cameras) {
  if (cameras.empty()) return std::nullopt;
  // If all cameras face away, the first one has to do.
  const auto front = std::ranges::find_if(cameras, cameraLabelIsFront, &Device::name);
  return (front == cameras.end() ? cameras.front() : *front).id;
}

}  // namespace app
