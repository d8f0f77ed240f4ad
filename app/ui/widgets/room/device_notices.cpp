#include "ui/widgets/room/device_notices.h"

#include "providers/local_media_provider.h"
#include "ui/widgets/common/common.h"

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
  ui::watch(root, audioOutputErrorProvider(), [root](const std::optional<std::string>& speakers) {
    if (!speakers) return;
    audioOutputErrorProvider()->set(std::nullopt);
    showAppToast(root, texts.room_unableToUpdateSpeaker);
  });
  tellAboutMore(root, micRepairFailedProvider(), texts.room_micRepairFailed);
  tellAboutMore(root, backgroundEffectFailuresProvider(), texts.room_bgEffectUnavailable);
}

}  // namespace app
