// A switch: on or off, at once.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class AppSwitch : public ui::Component {
 public:
  /// `name` is what a screen reader says. Without `onChanged` the switch is disabled.
  AppSwitch(const std::string& name, bool value, std::function<void(bool)> onChanged);
  bool value() const { return gtk_toggle_button_get_active(root().as<GtkToggleButton>()); }
  /// Shows another value, without calling back.
  void setValue(bool value);

 private:
  bool silent_ = false;
};

/// A row with a title, perhaps a subtitle, and a switch at its end. The whole row takes the click.
ui::El appSwitchListTile(const std::string& title, const std::string& subtitle, bool value,
                         std::function<void(bool)> onChanged);

}  // namespace app
