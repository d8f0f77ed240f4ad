/*
 * Tries again and again to join a lost meeting, until that succeeds, a failure makes further tries
 * pointless, or the time window is over. restart() sets the deadline, starts the one-second
 * countdown and spawns run(), which repeats attempt(). Between attempts the loop waits for
 * pausing_, which a timer completes; news of the network or the window can shorten that wait.
 * deadline_ is at once the sign that a run is under way and its identity: attempt() keeps a copy
 * and gives up when the two differ after a wait.
 */
#include "providers/room/room_reconnect_controller.h"

#include <algorithm>
#include <random>

#include "core/utils/window_activity.h"
#include "providers/room/room_failure.h"

using namespace std::chrono_literals;

namespace app {

using Phase = RoomReconnectStatus::Phase;
using RoomPhase = RoomState::Phase;

constexpr auto kShortPause = 2s;

RoomReconnectController::RoomReconnectController(std::chrono::seconds window) : StateNotifier({}), window_(window) {
  subscriptions_.push_back(connectivityProvider()->listen([this](Connectivity now) {
    const bool wasOffline = std::exchange(network_, now) == Connectivity::offline;
    if (now == Connectivity::offline) return setPhase(Phase::waitingForNetwork);
    // During a pause retrySoon() is enough. During an attempt there is no pause to shorten, so the
    // flag makes the next one short.
    isWorthAnother_ = wasOffline && !pausing_;
    retrySoon();
  }));
  subscriptions_.push_back(windowActiveProvider()->listen([this](bool active) {
    if (active) retrySoon();
  }));
}

void RoomReconnectController::start() {
  if (isRunning() || state().phase == Phase::exhausted) return;
  // Needed before end(), which uses room_ to stop the screen share when the time is over.
  room_ = roomNotifierProvider();
  if (room_->isLongAbsent()) return end(Phase::exhausted);
  restart();
}

void RoomReconnectController::restart() {
  stop();
  room_ = roomNotifierProvider();
  deadline_ = Clock::now() + window_;
  lastAttempt_ = {};
  backoff_ = kShortPause;
  duplicates_ = 0;
  isWorthAnother_ = false;
  set({.phase = Phase::reconnecting, .remaining = window_});
  tick();
  spawn(run());
}

void RoomReconnectController::stop() { end(Phase::idle); }

void RoomReconnectController::end(Phase phase) {
  if (phase == Phase::exhausted) spawn(room_->stopScreenShare());  // it was kept only for coming back
  // From here on isRunning() is false, and an attempt that still waits finds that its copy of the
  // deadline differs.
  deadline_.reset();
  ticker_.stop();
  pause_.stop();
  pausing_.reset();  // ends the coroutine that waits for it
  room_.reset();
  set({.phase = phase});
}

void RoomReconnectController::tick() {
  ticker_.start(1s, [this] {
    // Rounded up, so that 0.4 s still shows as 1 and zero appears only when the time is really
    // over.
    const auto remaining = std::chrono::ceil<std::chrono::seconds>(*deadline_ - Clock::now());
    if (remaining <= 0s) return end(Phase::exhausted);
    update([&](auto& now) { now.remaining = remaining; });
    tick();
  });
}

void RoomReconnectController::setPhase(Phase phase) {
  if (isRunning()) update([&](auto& now) { now.phase = phase; });
}

Task<void> RoomReconnectController::run() {
  while (co_await attempt()) {
  }
  // Skipped when attempt() throws Cancelled, so an old loop can't stop the run that replaced it.
  stop();
}

Task<bool> RoomReconnectController::attempt() {
  // A reference of its own, because end() resets room_ while this coroutine may be waiting.
  const auto room = room_;
  const auto run = deadline_;
  switch (room->state().phase) {
    case RoomPhase::connected:
      co_return false;
    case RoomPhase::connecting:
    case RoomPhase::reconnecting:  // it is being worked on already
      co_await pause(kShortPause);
      co_return true;
    default:
      break;
  }
  lastAttempt_ = Clock::now();
  const bool reachable = co_await reachability_->isBackendReachable();
  if (run != deadline_) throw Cancelled{};  // stopped, and perhaps started anew
  if (Clock::now() > *run) {                // in standby
    end(Phase::exhausted);
    throw Cancelled{};
  }
  setPhase(reachable ? Phase::reconnecting : Phase::waitingForNetwork);
  if (reachable) {
    update([](auto& now) { ++now.attempt; });
    co_await room->reconnectToLastMeeting();
    if (room->state().isLive()) co_return false;  // perhaps after the time was over
    if (run != deadline_) throw Cancelled{};
    const auto& failure = room->state().failure;
    if (!failure || ruleFor(*failure).isAlwaysTerminal()) co_return false;
    if (ruleFor(*failure).reason == RoomFailure::openedOnOtherDevice) {
      // Counted over the whole run: the first two such refusals are followed by a short pause, the
      // third ends the run.
      if (++duplicates_ > 2) co_return false;
      co_await pause(kShortPause);
      co_return true;
    }
  }
  co_await pauseLonger();
  co_return true;
}

/// The pause grows, and isn't the same for everybody who lost the same server.
Future<void> RoomReconnectController::pauseLonger() {
  if (std::exchange(isWorthAnother_, false)) return pause(shortPause());
  static std::mt19937 random{std::random_device()()};
  // Grows from 2 s to 3.2 s, 5.12 s and then 8 s, where it stays; up to 750 ms of chance come on
  // top.
  backoff_ = std::min<std::chrono::duration<double>>(backoff_ * 1.6, 8s);
  return pause(std::chrono::duration_cast<std::chrono::milliseconds>(backoff_) +
               std::chrono::milliseconds(std::uniform_int_distribution(0, 750)(random)));
}

Future<void> RoomReconnectController::pause(std::chrono::milliseconds time) {
  pausing_.emplace();
  // pausing_ is emptied before the waiting coroutine goes on, since that may soon begin the next
  // pause.
  pause_.start(time, [this] { std::exchange(pausing_, std::nullopt)->complete(); });
  return pausing_->future();
}

/// What is left of the short pause, counted from when the last attempt began.
std::chrono::milliseconds RoomReconnectController::shortPause() const {
  // If the attempt began 0.5 s ago, 1.5 s are left; after 2 s or more, nothing.
  const auto since = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - lastAttempt_);
  return std::max<std::chrono::milliseconds>(0ms, kShortPause - since);
}

void RoomReconnectController::retrySoon() {
  if (!isRunning() || !pausing_) return;
  backoff_ = kShortPause;
  // Starts the same timer anew for the same future, so the loop notices only that its wait is
  // shorter.
  pause_.start(shortPause(), [this] { std::exchange(pausing_, std::nullopt)->complete(); });
}

}  // namespace app
