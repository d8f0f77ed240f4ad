// Asks before what somebody has typed is lost.
#pragma once

#include "providers/room/room_leave.h"
#include "ui/widgets/common/common.h"

namespace app {

/// True: the user doesn't need it.
Task<bool> askToDiscard(GtkWidget* context);

/// What a form holds that isn't saved. For as long as the form is open, a link, a call or the window's end that would
/// take its place has the user asked first.
class UnsavedChanges : public Lifetime {
 public:
  UnsavedChanges(const ui::Component& form, std::function<bool()> areThere)
      : form_(form), areThere_(std::move(areThere)) {}

  /// Asks the user if something would be lost. Those who ask while the question is open get the same answer.
  Task<bool> mayBeLost();
  /// The form has done its work, and only fades out.
  void forget() { asked_ = {}; }

 private:
  const ui::Component& form_;
  const std::function<bool()> areThere_;
  Subscription asked_ = formExitCoordinatorProvider()->handle([this](const std::string&) { return mayBeLost(); });
  std::optional<Future<bool>> answer_;  // to the open question
};

}  // namespace app
