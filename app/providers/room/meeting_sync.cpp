/*
 * Turns changes of the room and of the channel into loads with retries. Both listeners lead to
 * follow, which spots the moments of joining and opening and calls reload. That drops the running
 * load and sets next_, the one timer, which also serves the retries, so only the latest load
 * counts.
 */
#include "providers/room/meeting_sync.h"

using namespace std::chrono_literals;

namespace app {

constexpr auto kOpening = 1s;  // some networks never let the channel open
constexpr std::chrono::milliseconds kFirstPause = 500ms, kLongestPause = 10s;

// 408 and 429 may pass, so they are tried again in spite of being 4xx, as are failures outside 400
// to 499 unless their code is too_large.
bool isFinal(const ApiException& failure) {
  if (failure.code == "too_large") return true;
  return failure.status >= 400 && failure.status < 500 && failure.status != 408 && failure.status != 429;
}

static Task<Result<>> nothingToWaitFor() { co_return Result<>(); }

MeetingSync::MeetingSync(std::string meetingId, Load load, Room room, Channel channel)
    : meetingId_(std::move(meetingId)),
      load_(std::move(load)),
      room_(std::move(room)),
      channel_(std::move(channel)),
      roomListener_(room_->listen([this](const RoomState&) { follow(); })),
      channelListener_(channel_->listen([this](const WebSocketState&) { follow(); })) {
  follow();
}

MeetingSync::MeetingSync(std::string meetingId, std::function<void()> ask, Room room, Channel channel)
    : MeetingSync(
          std::move(meetingId),
          [ask = std::move(ask), channel](const IsLatest&) {
            // A closed channel counts as success, so no retries run; its opening leads to a reload
            // anyway.
            if (channel->state().isConnected()) ask();
            return nothingToWaitFor();
          },
          std::move(room), channel) {}

void MeetingSync::follow() {
  const bool isJoined = isInside() && room_->state().phase == RoomState::Phase::connected;
  const bool isOpen = channel_->state().isConnected();
  const bool hasJoined = !std::exchange(isJoined_, isJoined) && isJoined;
  const bool hasOpened = !std::exchange(isOpen_, isOpen) && isOpen;
  if (hasOpened) ++connection_;
  if (hasJoined || hasOpened || !isInside()) reload();
}

/// Outside the meeting it only ends what is under way.
void MeetingSync::reload() {
  loads_.drop();
  isLoading_ = false;
  if (!isInside()) return next_.stop();
  // Not at once: joining opens the channel anew, with the rights of a participant, and its opening loads, too.
  next_.start({}, [this] {
    // An opening channel gets up to a second. If it opens in that time, follow reloads and the
    // timer is set anew, which makes one load out of two.
    const bool isOpening = channel_->state().phase == WebSocketState::Phase::connecting;
    next_.start(isOpening ? kOpening : 0s, [this] { spawn(load(kFirstPause)); });
  });
}

void MeetingSync::heard() {
  // A load that still waits for its timer will ask later anyway, so only a running one is
  // replaced.
  if (isLoading_) reload();
}

Task<void> MeetingSync::load(std::chrono::milliseconds pause) {
  isLoading_ = true;
  const IsLatest isLatest = loads_.next();
  const auto loaded = co_await load_(isLatest);
  // By now isLoading_ may belong to a newer load, so a dropped one must leave it alone.
  if (!isLatest()) co_return;
  isLoading_ = false;
  if (loaded) co_return;
  g_message("catching up failed: %s", loaded.error().message.c_str());
  if (isFinal(loaded.error())) co_return;
  // The pauses run 500 ms, 1 s, 2 s, 4 s, 8 s and then 10 s each time.
  next_.start(pause, [this, pause] { spawn(load(std::min(2 * pause, kLongestPause))); });
}

}  // namespace app
