/*
 * Builds a group of GTK radio buttons and reports the user's choice by its index in the list of
 * options. A hidden extra button is on while no option is. Clicks, arrow keys and choose() all end
 * in the same "toggled" handler, where silent_ keeps choose() from calling back.
 */
#include "ui/widgets/common/radio_group.h"

using namespace ui;

namespace app::detail {

/// The arrows choose the next option that can be chosen. GTK's own would lead past lines with other controls.
static bool chooseByKey(const std::vector<El>& buttons, int from, guint key) {
  const bool rtl = gtk_widget_get_direction(buttons[from]) == GTK_TEXT_DIR_RTL;
  const bool forward = key == GDK_KEY_Down || key == (rtl ? GDK_KEY_Left : GDK_KEY_Right);
  const bool back = key == GDK_KEY_Up || key == (rtl ? GDK_KEY_Right : GDK_KEY_Left);
  if (!forward && !back) return false;
  // The search ends at the first and the last option instead of going round. From option 0, Down
  // passes a disabled option 1 and chooses 2.
  for (int next = from + (forward ? 1 : -1); next >= 0 && next < int(buttons.size()); next += forward ? 1 : -1) {
    if (!gtk_widget_is_sensitive(buttons[next])) continue;
    gtk_widget_grab_focus(buttons[next]);
    gtk_toggle_button_set_active(buttons[next].as<GtkToggleButton>(), TRUE);
    break;
  }
  // The key counts as handled even if no option was left, so that GTK doesn't move on its own.
  return true;
}

RadioButtons::RadioButtons(const std::string& name, const std::vector<RadioOption>& options,
                           std::function<void(int)> onChosen, GtkAlign align)
    : none_(El(gtk_radio_button_new(nullptr)).visible(false)) {  // GTK wants one of a group to be on
  std::vector<El> lines;
  bool hasLines = false;
  for (const auto& [label, enabled, reason, beside, spoken] : options) {
    const El button = toggle(gtk_radio_button_new_with_label_from_widget(none_.as<GtkRadioButton>(), label.c_str()));
    const int index = int(buttons_.size());
    // A change toggles two buttons, the one that goes off and the one that goes on. The first only
    // disables the controls beside it; the second goes on to report.
    on(button, "toggled", [this, button, index, onChosen, beside] {
      const bool chosen = gtk_toggle_button_get_active(button.as<GtkToggleButton>());
      // This comes before the check of silent_, so the controls follow choose() as well.
      if (beside) beside.enabled(chosen);
      if (silent_ || !chosen) return;
      const auto hasKeyboard = [](GtkWidget* one) { return gtk_widget_is_focus(one); };
      if (std::ranges::any_of(buttons_, hasKeyboard)) gtk_widget_grab_focus(button);  // the arrows go on from there
      onChosen(index);
    });
    onEvent(button, "key-press-event",
            [this, index](GdkEvent* event) { return chooseByKey(buttons_, index, event->key.keyval); });
    buttons_.push_back(button.css("radio").enabled(enabled));
    if (!enabled) button.tooltip(reason);
    if (!spoken.empty()) button.label(spoken);
    // The controls start disabled because none_ is on until the first choice.
    lines.push_back(beside ? row(8, {button, beside.enabled(false)}) : button);
    hasLines |= bool(beside);
  }
  setRoot((hasLines ? column(8, lines) : flow(16, lines, align)).add(none_).label(name).role(ATK_ROLE_PANEL));
}

void RadioButtons::choose(int index) {
  // GTK emits "toggled" within the call below, so the flag needs to be set just around it. An
  // index from 0 up must be that of an existing button.
  silent_ = true;
  gtk_toggle_button_set_active((index < 0 ? none_ : buttons_[index]).as<GtkToggleButton>(), TRUE);
  silent_ = false;
}

}  // namespace app::detail
