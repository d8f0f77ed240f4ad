#include "ui/widgets/common/radio_group.h"

using namespace ui;

namespace app::detail {

RadioButtons::RadioButtons(const std::string& name, const std::vector<RadioOption>& options,
                           std::function<void(int)> onChosen, GtkAlign align)
    : none_(El(gtk_radio_button_new(nullptr)).visible(false)) {  // GTK wants one of a group to be on
  std::vector<El> lines;
  bool hasLines = false;
  for (const auto& [label, enabled, reason, beside, spoken] : options) {
    const El button = gtk_radio_button_new_with_label_from_widget(none_.as<GtkRadioButton>(), label.c_str());
    const int index = int(buttons_.size());
    on(button, "toggled", [this, button, index, onChosen, beside] {
      const bool chosen = gtk_toggle_button_get_active(button.as<GtkToggleButton>());
      if (beside) beside.enabled(chosen);
      if (!silent_ && chosen) onChosen(index);
    });
    buttons_.push_back(button.css("radio").enabled(enabled));
    if (!enabled) button.tooltip(reason);
    if (!spoken.empty()) button.label(spoken);
    lines.push_back(beside ? row(8, {button, beside.enabled(false)}) : button);
    hasLines |= bool(beside);
  }
  setRoot((hasLines ? column(8, lines) : flow(16, lines, align)).add(none_).label(name).role(ATK_ROLE_GROUPING));
}

void RadioButtons::choose(int index) {
  silent_ = true;
  gtk_toggle_button_set_active((index < 0 ? none_ : buttons_[index]).as<GtkToggleButton>(), TRUE);
  silent_ = false;
}

}  // namespace app::detail
