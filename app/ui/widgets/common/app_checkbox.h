// A box to tick, with its label. It counts when its form is sent; for what happens at once there is AppSwitch.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class AppCheckbox : public ui::Component {
 public:
  explicit AppCheckbox(const std::string& label, bool value = false, std::function<void(bool)> onChanged = nullptr) {
    setRoot(ui::toggle(gtk_check_button_new_with_label(label.c_str())).css("checkbox"));
    setValue(value);
    ui::on(root(), "toggled", [this, onChanged = std::move(onChanged)] {
      if (!silent_ && onChanged) onChanged(this->value());
    });
  }
  bool value() const { return gtk_toggle_button_get_active(root().as<GtkToggleButton>()); }
  /// Shows another value, without calling back.
  void setValue(bool value) {
    silent_ = true;
    gtk_toggle_button_set_active(root().as<GtkToggleButton>(), value);
    silent_ = false;
  }

 private:
  bool silent_ = false;
};

}  // namespace app
