/*
 * Asks the handler set last whether the user may leave; without one the answer is yes.
 */
#include "providers/room_leave.h"

namespace app {

Subscription RoomExitCoordinator::handle(Handler mayLeave, std::function<bool()> goesBack) {
  handlers_ = std::make_shared<Handlers>(std::move(mayLeave), std::move(goesBack));
  return Subscription([this, own = handlers_] {
    // The end of an older subscription leaves a newer handler in place.
    if (handlers_ == own) handlers_ = nullptr;
  });
}

Task<bool> RoomExitCoordinator::mayLeave(std::string next) {
  // The copy keeps the handlers alive during the wait.
  const auto handlers = handlers_;
  co_return !handlers || co_await handlers->mayLeave(std::move(next));
}

}  // namespace app
