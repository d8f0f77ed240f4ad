// The ways into a meeting: start one, join one, or plan one.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class HomeActionTiles : public ui::Component {
 public:
  HomeActionTiles();

 private:
  /// In the menu beside "Start": what that starts, and what one gives to those who are to come.
  enum class Choice { instant, personal, copyId, copyInvitation, sendInvitation, settings, scan };
  ui::El typeMenu();
  Task<void> choose(Choice choice);
  void startInstead(bool instant);
  Task<void> start();

  bool instant_ = false;  // a new meeting; else in the user's own room
  ui::El type_;
};

}  // namespace app
