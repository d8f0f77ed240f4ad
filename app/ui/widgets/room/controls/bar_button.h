// A button of the meeting's controls bar.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

class BarButton : public ui::Component {
 public:
  struct Look {
    std::string icon, name;
    std::string tip = "";                   // what the pointer shows, if not the name
    std::optional<bool> on = std::nullopt;  // whether it is on, for screen readers, if the name doesn't tell
    bool active = false;                    // what it opens is open, or what it starts is running
    bool off = false;                       // a device that is off
    bool dimmed = false;                    // not permitted; pressing it tells why
    bool busy = false;                      // it can be turned off, but not on
    int badge = 0;
    bool operator==(const Look&) const = default;
  };
  static constexpr int kIconSize = 28;
  BarButton(const char* id, Look look, ui::Action onClick, int iconSize = kIconSize);
  void show(Look look);

 private:
  void refresh();

  Look look_;
  ui::El button_, badge_, ring_;
};

/// A small arrow beside a button, for its menu.
ui::El barChevron(const char* id, const std::string& name, ui::Action onClick);

/// "7", and "99+" where there is no room for more.
std::string badgeText(int count);

}  // namespace app
