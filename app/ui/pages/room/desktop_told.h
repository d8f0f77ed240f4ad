#pragma once

#include "providers/preferences/notification_settings_provider.h"
#include "ui/widgets/shell/desktop_pip.h"

namespace app {

/// Whether the desktop is to tell of something now: the user may not see it on the page, and wants to hear of it. Not
/// only at another window: a locked screen takes the keyboard, too, and the mini window shows little even to somebody
/// who has just muted there.
inline bool isDesktopTold(GtkWidget* page) {
  GtkWidget* window = gtk_widget_get_toplevel(page);
  const bool isSeen =
      GTK_IS_WINDOW(window) && gtk_window_is_active(GTK_WINDOW(window)) && !desktopPipProvider()->state();
  return !isSeen && notificationSettingsProvider()->state().notificationsEnabled;
}

}  // namespace app
