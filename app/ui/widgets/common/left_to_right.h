#pragma once

#include <gtk/gtk.h>

namespace app {

/// For a field that takes numbers: GTK would read "4207 6543" from the right as long as the keyboard is an Arabic one,
/// or the page is.
inline void readLeftToRight(GtkEntry* entry) {
  const auto turn = +[](GtkEntry* entry) {
    PangoLayout* text = gtk_entry_get_layout(entry);  // a new one after each letter
    PangoContext* context = pango_layout_get_context(text);
    if (pango_context_get_base_dir(context) == PANGO_DIRECTION_LTR) return FALSE;
    pango_context_set_base_dir(context, PANGO_DIRECTION_LTR);
    pango_layout_context_changed(text);
    return FALSE;
  };
  g_signal_connect(entry, "draw", G_CALLBACK(turn), nullptr);
}

}  // namespace app
