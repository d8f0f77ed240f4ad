#include "ui/widgets/room/device_notices.h"

#include "providers/devices/local_media_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_action.h"

namespace app {

static void tellAboutMore(GtkWidget* root, std::shared_ptr<ValueNotifier<int>> failures, const char* notice) {
  ui::watch(root, failures, [root, notice, before = failures->state()](int count) {
    if (count > before) showAppToast(root, notice);
  });
}

void tellAboutDevices(GtkWidget* root) {
  ui::watch(root, deviceGoneProvider(), [root](const std::optional<DeviceGone>& gone) {
    if (!gone) return;
    const std::string notice = gone->replacementLabel
                                   ? texts.room_deviceDisconnectedUsing(gone->label, *gone->replacementLabel)
                                   : texts.room_deviceDisconnected(gone->label);
    deviceGoneProvider()->set(std::nullopt);
    showAppToast(root, notice);
  });
  ui::watch(root, deviceFailedProvider(), [root](const std::optional<DeviceFailed>& failed) {
    if (!failed) return;
    const auto notice = [&]() -> std::string {
      switch (failed->kind) {
        case Device::Kind::speaker:
          return texts.room_noSpeaker;
        case Device::Kind::camera:
          return deviceErrorText({failed->reason, ""}, texts.room_unableToUpdateCamera);
        case Device::Kind::microphone:
          return deviceErrorText({failed->reason, ""}, texts.room_unableToUpdateMicrophone);
      }
      return "";
    }();
    deviceFailedProvider()->set(std::nullopt);
    showAppToast(root, notice);
  });
  ui::watch(root, audioOutputErrorProvider(), [root](const std::optional<std::string>& speakers) {
    if (!speakers) return;
    audioOutputErrorProvider()->set(std::nullopt);
    showAppToast(root, texts.room_unableToUpdateSpeaker);
  });
  tellAboutMore(root, micRepairFailedProvider(), texts.room_micRepairFailed);
  tellAboutMore(root, backgroundEffectFailuresProvider(), texts.room_bgEffectUnavailable);
}

}  // namespace app
