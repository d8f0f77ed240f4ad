/*
 * Tests the choices that DeviceService makes from plain lists of devices: their kind, the
 * preferred one, the matching other half, the label and the first camera. The devices are made up
 * here, so no hardware is needed.
 */
#include "services/device_service.h"

#include <gtest/gtest.h>

namespace app {
namespace {

// Without an id of its own a device takes its name as id, which keeps devices with different names
// distinct.
Device named(const std::string& name, const std::string& group = "", const std::string& id = "") {
  return {.id = id.empty() ? name : id, .group = group, .name = name};
}

TEST(DeviceService, ClassifiesByTheFirstTellingWord) {
  using enum AudioDeviceKind;
  // Several names hold more than one telling word. The first has both "Monitor" and "Built-in" and
  // counts as virtual; a headset with "Bluetooth" in its name isn't a wired one. The fourth is
  // known by its id alone, and a name without such a word is external.
  const std::pair<Device, AudioDeviceKind> cases[] = {
      {named("Monitor of Built-in Audio Analog Stereo"), virtualDevice},
      {named("HDMI / DisplayPort 2 Output"), displayAudio},
      {named("Bluetooth Headset"), bluetooth},
      {named("WH-1000XM4", "", "bluez_output.38_18"), bluetooth},
      {named("Jabra Headset"), wiredHeadset},
      {named("Built-in Audio Analog Stereo"), builtIn},
      {named("Scarlett Solo"), external},
  };
  for (const auto& [device, kind] : cases) EXPECT_EQ(DeviceService::audioKindOf(device), kind) << device.name;
}

TEST(DeviceService, PrefersWhatPeopleWearAndOfEqualsTheBuiltInOne) {
  const auto usb = named("USB Speaker"), own = named("Built-in Speaker"), headset = named("USB Headset");
  EXPECT_EQ(DeviceService::pickPreferredAudioOutput({usb, own}), own);
  EXPECT_EQ(DeviceService::pickPreferredAudioOutput({usb, own, headset}), headset);
  // Among equals of which none is built in, the first in the list is taken.
  EXPECT_EQ(DeviceService::pickPreferredAudioOutput({named("Virtual 1"), named("Virtual 2")})->name, "Virtual 1");
  EXPECT_EQ(DeviceService::pickPreferredAudioInput({}), std::nullopt);
}

TEST(DeviceService, FindsTheOtherHalfOfAHeadset) {
  const auto microphone = named("Headset Microphone", "usb-1"), phones = named("Headset Phones", "usb-1");
  const auto speaker = named("Speaker", "pci-0"), lone = named("Line in");
  EXPECT_EQ(DeviceService::counterpartFor(microphone, {speaker, phones}), phones);
  // Having no group isn't having the same group, so these two are no pair.
  EXPECT_EQ(DeviceService::counterpartFor(lone, {named("Line out")}), std::nullopt);
  // The first microphone has no partner and is passed over for the second, whose group "usb-1" is
  // also that of the phones.
  const auto pair = DeviceService::matchedAudioPair({lone, microphone}, {speaker, phones});
  ASSERT_TRUE(pair);
  EXPECT_EQ(pair->first, microphone);
  EXPECT_EQ(pair->second, phones);
}

TEST(DeviceService, ShowsTheUsbIdOnlyToTellTwoApart) {
  const auto one = named("USB Audio (046d:0825)"), other = named("USB Audio (0d8c:0014)"),
             nameless = named("", "", "x");
  EXPECT_EQ(DeviceService::displayLabel(one, {one}), "USB Audio");
  // Both would read "USB Audio", so the id in parentheses stays.
  EXPECT_EQ(DeviceService::displayLabel(one, {one, other}), "USB Audio (046d:0825)");
  EXPECT_EQ(DeviceService::menuLabel(nameless, {nameless}, "Microphone"), "Microphone");
  // The number is the place in the whole list: the nameless one is second, though no other lacks a
  // name.
  EXPECT_EQ(DeviceService::menuLabel(nameless, {one, nameless}, "Microphone"), "Microphone 2");
}

TEST(DeviceService, StartsWithACameraThatFacesTheUser) {
  EXPECT_EQ(DeviceService::defaultCameraDeviceId({named("Rear Camera"), named("HD Webcam")}), "HD Webcam");
  // A camera that faces away is still better than none.
  EXPECT_EQ(DeviceService::defaultCameraDeviceId({named("Back Camera")}), "Back Camera");
  EXPECT_EQ(DeviceService::defaultCameraDeviceId({}), std::nullopt);
}

}  // namespace
}  // namespace app
