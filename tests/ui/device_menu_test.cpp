/*
 * Checks which rows the microphone and camera menus offer, and which of them carries the star. The
 * choices are plain data, so each list is turned into one string and compared as a whole, without
 * a window.
 */
#include "ui/widgets/room/controls/device_menu.h"

#include <gtest/gtest.h>

using namespace app;

namespace {

/// "heading: row, row*" with a star at what is in use.
std::string written(const DeviceChoices& choices) {
  std::string text;
  for (const auto& choice : choices) {
    if (choice.kind == DeviceChoice::Kind::micMode) continue;
    text += (text.empty() ? "" : "|") + choice.label + (choice.checked ? "*" : "") +
            (choice.hint.empty() ? "" : " " + choice.hint);
  }
  return text;
}

TEST(DeviceMenu, MarksWhatIsInUseAndWhatWasChosenByItself) {
  const DeviceList microphones = {{.kind = Device::Kind::microphone, .id = "a", .name = "Laptop"},
                                  {.kind = Device::Kind::microphone, .id = "b", .name = "Headset"}};
  const auto rows = [&](std::optional<std::string> chosen, size_t used) {
    return written(microphoneChoices(microphones, {}, {.micDeviceId = chosen}, {.microphone = microphones[used]}, {}));
  };
  const std::string modes = "|Microphone modes|Audio Settings";
  EXPECT_EQ(rows(std::nullopt, 0), "Select a microphone|Same as System*|Laptop|Headset" + modes);
  EXPECT_EQ(rows("b", 1), "Select a microphone|Same as System|Laptop|Headset*" + modes);
  // "gone" is not among the microphones: the star goes to the one really in use, and the system's
  // row says that it was taken automatically.
  EXPECT_EQ(rows("gone", 0), "Select a microphone|Same as System Automatic|Laptop*|Headset" + modes);
  EXPECT_EQ(written(microphoneChoices({}, {}, {}, {}, {})), "Microphone modes|Audio Settings");
}

TEST(DeviceMenu, OffersABlurThatThePlanIncludesAndTurnsOffAnyOther) {
  const BackgroundEffect blur{.type = BackgroundEffect::Type::blur};
  EXPECT_EQ(written(cameraChoices({}, {}, {}, true)), "Blur my background|Video Settings");
  // The last argument is false here, yet the row stays while the blur is on, or nobody could turn
  // it off.
  EXPECT_EQ(written(cameraChoices({}, {}, blur, false)), "Blur my background*|Video Settings");
  EXPECT_EQ(written(cameraChoices({}, {}, {}, false)), "Video Settings");
}

}  // namespace
