#include "providers/room_leave.h"

namespace app {

Subscription RoomExitCoordinator::handle(Handler handler) {
  handler_ = std::make_shared<Handler>(std::move(handler));
  return Subscription([this, own = handler_] {
    if (handler_ == own) handler_ = nullptr;
  });
}

Task<bool> RoomExitCoordinator::mayLeave(std::string next) {
  const auto handler = handler_;
  co_return !handler || co_await (*handler)(std::move(next));
}

}  // namespace app
