#pragma once

#include <gtk/gtk.h>

#include <string>

namespace app {

/// For the user to paste elsewhere, also after the client has ended.
inline void copyToClipboard(const std::string& text) {
  GtkClipboard* clipboard = gtk_clipboard_get(GDK_SELECTION_CLIPBOARD);
  gtk_clipboard_set_text(clipboard, text.c_str(), -1);
  gtk_clipboard_set_can_store(clipboard, nullptr, 0);
}

}  // namespace app
