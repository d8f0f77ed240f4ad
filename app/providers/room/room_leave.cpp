/*
 * Gives up a place in the waiting room, and lets an open page be asked before the user leaves it.
 */
#include "providers/room/room_leave.h"

#include "data/repositories/meeting_repository.h"
#include "providers/auth/auth_provider.h"
#include "services/storage_service.h"
#include "toolkit/async/keep_running.h"

namespace app {

std::optional<std::string> guestParticipantId() {
  if (authNotifierProvider()->state().user()) return std::nullopt;
  return storageServiceProvider()->getOrCreateGuestParticipantId();
}

Task<void> giveUpAdmission(std::string meetingId) {
  const KeepRunning untilTold;
  const auto meetings = meetingRepositoryProvider();
  co_await meetings->leaveWaitingRoom(std::move(meetingId), guestParticipantId());
}

Subscription RoomExitCoordinator::handle(Handler mayLeave, std::function<bool()> goesBack) {
  handlers_ = std::make_shared<Handlers>(std::move(mayLeave), std::move(goesBack));
  return Subscription([this, own = handlers_] {
    // Ends only its own handlers: if a later page has taken over, that page's stay.
    if (handlers_ == own) handlers_ = nullptr;
  });
}

Task<bool> RoomExitCoordinator::mayLeave(std::string next) {
  // This copy keeps the handlers alive while the answer is awaited, even if stopAsking() or a new
  // handle() drops them meanwhile.
  const auto handlers = handlers_;
  try {
    co_return !handlers || co_await handlers->mayLeave(std::move(next));
  } catch (const Cancelled&) {
    co_return true;  // the page that was asked is gone by now
  }
}

}  // namespace app
