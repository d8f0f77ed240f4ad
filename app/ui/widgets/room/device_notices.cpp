#include "ui/widgets/room/device_notices.h"

#include "providers/local_media_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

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
}

}  // namespace app
