#include "toolkit/widgets/composing.h"

#include <algorithm>

#include "toolkit/widgets/element.h"

namespace ui {

constexpr const char *kComposing = "composing", *kLeavesWord = "leaves-word";
constexpr std::chrono::milliseconds kMoment{5};
static bool isCommitted = false, isPressing = false;
static std::vector<WidgetMark> waiting;  // what was pressed until the word has ended, in this order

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

/// Fcitx and some engines of IBus commit the word only now, after 5 to 25 ms, or more on a busy machine. Chinese ones
/// drop it, which the user has seen.
static app::Task<void> pressOnceWritten(WidgetMark field, std::string word) {
  for (int rounds = 20; !isCommitted && rounds > 0; --rounds) co_await app::sleepFor(kMoment);
  if (!isCommitted && field.get()) write(field.get(), word);
  isPressing = true;
  for (const WidgetMark& button : std::exchange(waiting, {}))
    if (button.get()) gtk_button_clicked(GTK_BUTTON(button.get()));
  isPressing = false;
}

/// Only the field itself hears that the keyboard goes and comes back, and tells the user's input method. Others would
/// act on it: forms check a field that has lost the keyboard, and menus close.
bool endWord(GtkWidget* pressed) {
  if (isPressing || g_object_get_data(G_OBJECT(pressed), kLeavesWord)) return true;
  if (!waiting.empty()) {
    const auto isPressed = [pressed](const WidgetMark& one) { return one.get() == pressed; };
    if (std::ranges::none_of(waiting, isPressed)) waiting.emplace_back(pressed);  // or it is a double click
    return false;
  }
  GtkWidget* const field = focusOf(pressed);
  if (!field || !isComposing(field)) return true;
  g_object_ref(field);  // whoever hears of the new text may take it away
  GtkWidgetClass* const type = GTK_WIDGET_GET_CLASS(field);
  GdkEventFocus event{.type = GDK_FOCUS_CHANGE, .window = gtk_widget_get_window(field)};
  const std::string word = static_cast<const char*>(g_object_get_data(G_OBJECT(field), kComposing));
  waiting.emplace_back(pressed), isCommitted = false;
  type->focus_out_event(field, &event);
  const bool isWritten = isCommitted || isComposing(field);
  event.in = TRUE;
  if (focusOf(pressed) == field) type->focus_in_event(field, &event);
  isWritten ? waiting.clear() : app::spawn(pressOnceWritten(field, word));
  g_object_unref(field);
  return isWritten;
}

void leavesWord(GtkWidget* button) { g_object_set_data(G_OBJECT(button), kLeavesWord, button); }

static app::Task<void> removeSoon(WidgetMark row) {
  co_await app::sleepFor(std::chrono::milliseconds(0));
  while (!waiting.empty()) co_await app::sleepFor(kMoment);
  if (row.get()) gtk_widget_destroy(row.get());
}
void removeRow(GtkWidget* row) {
  const auto isInIt = [row](const WidgetMark& pressed) {
    return pressed.get() && (pressed.get() == row || gtk_widget_is_ancestor(pressed.get(), row));
  };
  std::ranges::any_of(waiting, isInIt) ? app::spawn(removeSoon(row)) : gtk_widget_destroy(row);
}

}  // namespace ui
