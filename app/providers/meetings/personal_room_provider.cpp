/*
 * Keeps the user's own room up to date. A sign-in that brings another room id, or a change
 * reported by the repository, starts fetch() while the room is on screen. fetch() ends in
 * lookInside(), which asks who is there and sets a timer to ask again.
 */
#include "providers/meetings/personal_room_provider.h"

#include "data/repositories/meeting_repository.h"
#include "services/api_error_text.h"

namespace app {

PersonalRoomNotifier::PersonalRoomNotifier(std::chrono::milliseconds pause)
    : StateNotifier({}),
      meetings_(meetingRepositoryProvider()),
      pause_(pause),
      signIns_(auth_->listen([this](const AuthState&) {
        if (seen_ && id() != loadedId_) load();
      })),
      changes_(meetings_->changes.listen([this](int) {
        if (seen_) load();
      })) {}

std::string PersonalRoomNotifier::id() const {
  const UserModel* user = auth_->state().user();
  return user ? user->personalMeetingId.value_or("") : "";
}

void PersonalRoomNotifier::setSeen(bool seen) {
  if (std::exchange(seen_, seen) == seen) return;
  seen ? load() : again_.stop();
}

Task<void> PersonalRoomNotifier::fetch() {
  const auto isLatest = fetches_.next();
  // Noted before the request goes out, so an auth change with the same id doesn't start a second
  // load meanwhile.
  const std::string asked = loadedId_ = id();
  if (asked.empty()) co_return set({});
  update([](auto& now) {
    now.loading = true;
    now.error.clear();
  });
  const auto room = co_await meetings_->getMeetingById(asked);
  if (!isLatest() || asked != id()) co_return;  // the room has changed since, and is being loaded
  update([&](auto& now) {
    now.loading = false;
    if (room) now.room = *room;
    if (!room) now.error = apiErrorText(room.error());
  });
  co_await lookInside();
}

Task<void> PersonalRoomNotifier::lookInside() {
  // A look started by a load replaces the one that the timer had planned.
  again_.stop();
  const auto& room = state().room;
  if (!room || room->meetingStatus != MeetingStatus::started) {
    update([](auto& now) { now.occupied = false; });
    co_return;
  }
  const auto people = co_await meetings_->getLiveRoster(room->meetingUuid);
  if (people) update([&](auto& now) { now.occupied = !people->empty(); });
  // Asked after the wait, since the room may have left the screen meanwhile. A failed roster keeps
  // the last answer and is tried again too.
  if (seen_) again_.start(pause_, [this] { spawn(lookInside()); });
}

}  // namespace app
