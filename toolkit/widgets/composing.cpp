#include "toolkit/widgets/composing.h"

#include "toolkit/widgets/element.h"

namespace ui {

constexpr const char *kComposing = "composing", *kLeavesWord = "leaves-word";
static bool isEnding = false;

void followComposing() {
  const auto note = +[](GSignalInvocationHint*, guint, const GValue* values, gpointer) -> gboolean {
    auto* field = static_cast<GObject*>(g_value_get_object(values));
    const char* word = g_value_get_string(values + 1);
    g_object_set_data(field, kComposing, word && *word ? field : nullptr);
    return TRUE;
  };
  for (const GType type : {GTK_TYPE_ENTRY, GTK_TYPE_TEXT_VIEW}) {
    g_type_class_ref(type);  // or it may not have its signals yet
    g_signal_add_emission_hook(g_signal_lookup("preedit-changed", type), 0, note, nullptr, nullptr);
  }
}

/// Only the field itself hears that the keyboard goes and comes back, and tells the user's input method. Others would
/// act on it: forms check a field that has lost the keyboard, and menus close.
void endWord(GtkWidget* pressed) {
  GtkWidget* const field = focusOf(pressed);
  if (!field || !g_object_get_data(G_OBJECT(field), kComposing)) return;
  if (g_object_get_data(G_OBJECT(pressed), kLeavesWord)) return;
  g_object_ref(field);  // whoever hears of the new text may take it away
  GtkWidgetClass* const type = GTK_WIDGET_GET_CLASS(field);
  GdkEventFocus event{.type = GDK_FOCUS_CHANGE, .window = gtk_widget_get_window(field)};
  isEnding = true;
  type->focus_out_event(field, &event);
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
