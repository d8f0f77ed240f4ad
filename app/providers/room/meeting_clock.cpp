/*
 * Works out each second how long the meeting has run and how much time is left. The end comes from
 * events or from the token of a join and is kept in endsAt_ by the server's clock; tick() turns it
 * into the published state and arms itself again.
 */
#include "providers/room/meeting_clock.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace app {

MeetingClock::MeetingClock(std::string meetingId)
    : StateNotifier({}),
      details_(meetingDetailsNotifierProvider(meetingId)),
      events_(meetingEventsProvider(meetingId)) {
  subscriptions_.push_back(room_->listen([this](const RoomState& room) { follow(room); }));
  subscriptions_.push_back(events_->on(WsEventType::meetingExpiring, [this](const MeetingEvent& event) {
    // Seconds win over minutes: without them, 5 minutes become 300 seconds. With neither, endIn()
    // gets 0 and changes nothing.
    const double minutes = event.number("minutesRemaining").value_or(0);
    endIn(event.number("secondsRemaining").value_or(60 * minutes), event.text("reason"));
  }));
  subscriptions_.push_back(events_->on(WsEventType::meetingExpiryCancelled, [this](const MeetingEvent&) {
    endsAt_.reset();
    tick();
  }));
  // If the user is already in the room, no join will be told, so the present state is looked at
  // once.
  follow(room_->state());
  tick();
}

/// Apart from events, only the token of a join tells the end.
void MeetingClock::follow(const RoomState& room) {
  // Goes on only at the step from no token to a token.
  if (std::exchange(isInside_, room.token.has_value()) || !isInside_) return;
  // A return drops the old end, so that the new token decides. At the first join, an end that an
  // event has told stays.
  if (connectedAt_) endsAt_.reset();
  if (!connectedAt_) connectedAt_ = serverNow();
  if (!endsAt_) endIn(double(room.token->sessionEndsInSeconds.value_or(0)), room.token->sessionEndReason.value_or(""));
}

void MeetingClock::endIn(double seconds, const std::string& reason) {
  if (seconds <= 0) return;
  endsAt_ = serverNow() + std::chrono::round<Time::duration>(std::chrono::duration<double>(seconds));
  endReason_ = reason;
  tick();
}

// The actual start comes first, then the scheduled one if the meeting has started, then the user's
// first join.
std::optional<Time> MeetingClock::start() const {
  const auto& meeting = details_->state().meeting;
  if (meeting && meeting->actualStartTime) return meeting->actualStartTime;
  if (details_->state().isStarted() && meeting->scheduledStartTime != Time()) return meeting->scheduledStartTime;
  return connectedAt_;
}

void MeetingClock::tick() {
  next_.start(1s, [this] { tick(); });
  MeetingTime now;
  const auto start = this->start();
  if (room_->state().isLive() && start) now.elapsed = std::chrono::floor<std::chrono::seconds>(serverNow() - *start);
  if (endsAt_) {
    // Rounded up, so 0.3 seconds still show as 1, and 0 means that the end is reached.
    now.secondsLeft = int(std::max(0s, std::chrono::ceil<std::chrono::seconds>(*endsAt_ - serverNow())).count());
    now.endReason = endReason_;
  }
  set(std::move(now));
}

}  // namespace app
