// One short message at a time, near the bottom of the window; it goes by itself.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// How far above the window's bottom the next toast stands. The meeting room sets it to clear its
/// control bar, and puts it back.
inline int appToastBottomOffset = 24;

/// While set, showAppToast() does nothing: for the small picture-in-picture window.
inline bool appToastsSuppressed = false;

/// Shows the message in place of the one that is there.
void showAppToast(GtkWidget* context, const std::string& message,
                  std::chrono::milliseconds duration = std::chrono::seconds(3));
void hideAppToast();

}  // namespace app
