#include "ui/widgets/common/stepper.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>

#include "core/utils/digits.h"

using namespace ui;

namespace app {

Stepper::Stepper(const StepperOptions& options)
    : options_(options),
      last_(options.value),
      less_(iconButton(
          "remove", "−1", "", [this] { step(-1); }, 16)),
      entry_(El(gtk_entry_new()).id(options.id).label(options.label).css("stepper-value").role(ATK_ROLE_SPIN_BUTTON)),
      more_(iconButton("add", "+1", "", [this] { step(1); }, 16)) {
  auto* entry = entry_.as<GtkEntry>();
  const int digits = int(std::to_string(options.max).size());
  gtk_entry_set_max_length(entry, digits);
  gtk_entry_set_width_chars(entry, 2);
  gtk_entry_set_max_width_chars(entry, 2);
  gtk_entry_set_alignment(entry, 0.5);
  gtk_entry_set_input_purpose(entry, GTK_INPUT_PURPOSE_DIGITS);
  g_signal_connect(entry, "insert-text", G_CALLBACK(filter), nullptr);
  on(entry, "changed", [this] { refresh(); });
  on(entry, "activate", [this] { step(0); });
  on(entry, "notify::has-focus", [this] {
    if (!gtk_widget_has_focus(entry_)) step(0);
  });
  // A press selects the number, as Tab does: beside two digits there is no room for others. GTK has done its part by
  // then, and left a selection only to whoever dragged one or pressed twice.
  onEvent(entry_, "event-after", [this](GdkEvent* event) {
    auto* number = entry_.as<GtkEditable>();
    const bool isPressed = event->type == GDK_TOUCH_END ||
                           (event->type == GDK_BUTTON_RELEASE && event->button.button == GDK_BUTTON_PRIMARY);
    const bool isScrolled = !gtk_widget_has_focus(entry_);  // by a finger that began here
    if (isPressed && !isScrolled && !gtk_editable_get_selection_bounds(number, nullptr, nullptr))
      gtk_editable_select_region(number, 0, -1);
    return false;
  });
  onEvent(entry_, "key-press-event", [this](GdkEvent* event) {
    const int by = event->key.keyval == GDK_KEY_Up ? 1 : event->key.keyval == GDK_KEY_Down ? -1 : 0;
    if (by) step(by);
    return by != 0;
  });
  // The keyboard has its arrows for this: every stop would make the way through a form longer.
  for (const El button : {less_, more_}) gtk_widget_set_can_focus(button, FALSE);
  const El root = row(2, {less_, entry_, more_}).css("stepper").align(kCenter, kCenter);
  gtk_widget_set_direction(root, GTK_TEXT_DIR_LTR);  // as numbers are
  setRoot(root);
  setValue(options.value);
}

/// Digits only, in whatever script the keyboard writes them.
void Stepper::filter(GtkEditable* entry, const char* text, int length, int* position, gpointer) {
  std::string digits = plainDigits(std::string(text, std::size_t(length)));
  std::erase_if(digits, [](char c) { return !g_ascii_isdigit(c); });
  if (digits == std::string_view(text, length)) return;
  g_signal_stop_emission_by_name(entry, "insert-text");
  if (!digits.empty()) gtk_editable_insert_text(entry, digits.data(), int(digits.size()), position);
}

int Stepper::value() const {
  const char* typed = gtk_entry_get_text(entry_.as<GtkEntry>());
  return *typed ? std::clamp(std::atoi(typed), options_.min, options_.max) : last_;
}

void Stepper::setValue(int value) {
  last_ = std::clamp(value, options_.min, options_.max);
  const std::string digits = fmt::format("{:0{}}", last_, options_.digits);
  if (digits != gtk_entry_get_text(entry_.as<GtkEntry>())) gtk_entry_set_text(entry_.as<GtkEntry>(), digits.c_str());
  refresh();
}

void Stepper::step(int by) {
  const int next = options_.count ? options_.count(value(), by) : value() + by;
  const bool passes = next < options_.min || next > options_.max;
  setValue(options_.wraps && passes ? (by > 0 ? options_.min : options_.max) : next);
  if (gtk_widget_has_focus(entry_)) gtk_editable_select_region(entry_.as<GtkEditable>(), 0, -1);  // to type over it
}

void Stepper::refresh() {
  less_.enabled(options_.wraps || value() > options_.min);
  more_.enabled(options_.wraps || value() < options_.max);
}

}  // namespace app
