// The ways into a meeting: start one, join one, or plan one.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// A coloured sign with its name below. `look` is also its id.
ui::El homeTile(const char* look, const char* symbol, const std::string& name, int size, ui::Action onClick);

class HomeActionTiles : public ui::Component {
 public:
  explicit HomeActionTiles(ui::Component& page);

 private:
  /// In the menu beside "Start": what that button starts, what to send to people who are to come, and the settings.
  enum class Choice { instant, personal, copyId, copyInvitation, settings };
  ui::El typeMenu();
  Task<void> choose(Choice choice);
  void startInstead(bool instant);
  Task<void> start();

  ui::Component& page_;
  bool instant_ = false;  // "Start" begins a new meeting, and not one in the user's own room
  ui::El type_;
};

}  // namespace app
