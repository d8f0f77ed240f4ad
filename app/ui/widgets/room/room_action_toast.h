// One message at the top of the meeting, with up to two buttons.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

struct RoomActionToast {
  std::string message;
  std::optional<std::chrono::milliseconds> duration = std::chrono::seconds(8);  // without one, it stays
  std::string primaryLabel;
  ui::Action onPrimary;
  std::string secondaryLabel;
  ui::Action onSecondary;
  bool untilSeen = false;  // its time counts only while somebody looks at the window
  std::string about;       // names the subject, which may be over before the toast
};

/// Shows it in place of the one that is there.
void showRoomActionToast(GtkWidget* context, const RoomActionToast& toast);
void hideRoomActionToast();
/// Hides the toast only if it is about this.
void hideRoomActionToast(const std::string& about);

}  // namespace app
