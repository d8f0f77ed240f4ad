#include "toolkit/widgets/composing.h"

#include "toolkit/widgets/element.h"

namespace ui {

constexpr const char *kComposing = "composing", *kLeavesWord = "leaves-word";
static bool isEnding = false, isCommitted = false;

void followComposing() {
  const auto note = +[](GSignalInvocationHint*, guint, const GValue* values, gpointer) -> gboolean {
    auto* field = static_cast<GObject*>(g_value_get_object(values));
    const char* word = g_value_get_string(values + 1);
    g_object_set_data_full(field, kComposing, word && *word ? g_strdup(word) : nullptr, g_free);
    return TRUE;
  };
  const auto commit =
      +[](GSignalInvocationHint*, guint, const GValue*, gpointer) -> gboolean { return isCommitted = true; };
  for (const GType type : {GTK_TYPE_ENTRY, GTK_TYPE_TEXT_VIEW}) {
    g_type_class_ref(type);  // or it may not have its signals yet
    g_signal_add_emission_hook(g_signal_lookup("preedit-changed", type), 0, note, nullptr, nullptr);
  }
  g_type_class_ref(GTK_TYPE_IM_CONTEXT);
  g_signal_add_emission_hook(g_signal_lookup("commit", GTK_TYPE_IM_CONTEXT), 0, commit, nullptr, nullptr);
}

bool isComposing(GtkWidget* field) { return g_object_get_data(G_OBJECT(field), kComposing); }

/// As an input method does, in place of what is selected.
static void write(GtkWidget* field, const std::string& word) {
  if (GTK_IS_EDITABLE(field))
    gtk_editable_delete_selection(GTK_EDITABLE(field));
  else
    gtk_text_buffer_delete_selection(gtk_text_view_get_buffer(GTK_TEXT_VIEW(field)), TRUE, TRUE);
  g_signal_emit_by_name(field, "insert-at-cursor", word.c_str());
}

/// Only the field itself hears that the keyboard goes and comes back, and tells the user's input method. Others would
/// act on it: forms check a field that has lost the keyboard, and menus close.
void endWord(GtkWidget* pressed) {
  GtkWidget* const field = focusOf(pressed);
  if (!field || !isComposing(field)) return;
  if (g_object_get_data(G_OBJECT(pressed), kLeavesWord)) return;
  g_object_ref(field);  // whoever hears of the new text may take it away
  GtkWidgetClass* const type = GTK_WIDGET_GET_CLASS(field);
  GdkEventFocus event{.type = GDK_FOCUS_CHANGE, .window = gtk_widget_get_window(field)};
  const std::string word = static_cast<const char*>(g_object_get_data(G_OBJECT(field), kComposing));
  isEnding = true, isCommitted = false;
  type->focus_out_event(field, &event);
  if (!isCommitted && !isComposing(field)) write(field, word);  // Chinese ones drop the word, which the user has seen
  event.in = TRUE;
  if (focusOf(pressed) == field) type->focus_in_event(field, &event);
  isEnding = false;
  g_object_unref(field);
}

void leavesWord(GtkWidget* button) { g_object_set_data(G_OBJECT(button), kLeavesWord, button); }

static app::Task<void> removeSoon(WidgetMark row) {
  co_await app::sleepFor(std::chrono::milliseconds(0));
  if (row.get()) gtk_widget_destroy(row.get());
}
void removeRow(GtkWidget* row) { isEnding ? app::spawn(removeSoon(row)) : gtk_widget_destroy(row); }

}  // namespace ui
