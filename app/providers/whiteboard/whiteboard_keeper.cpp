#include "providers/whiteboard/whiteboard_keeper.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace app {

constexpr auto kPause = 10s;        // after which the board is stored
constexpr int kManyAtOnce = 30;     // after so many operations it is stored without a pause
constexpr auto kStoreLimit = 2s;    // for those who wait for it
constexpr auto kReplaceable = 3s;   // for so long, somebody who read the board before may store it without what is new
constexpr auto kStoredByAll = 15s;  // until then, everybody has stored what they did
constexpr auto kRepeatedFor = 15s;  // after it was stored, for newcomers who read the board just before
constexpr auto kLastSeconds = kPause + 5s;
constexpr auto kPauseAtTheEnd = 500ms;
constexpr auto kEndsLateBy = 10s;  // at most

WhiteboardKeeper::WhiteboardKeeper(std::string meetingId, const std::shared_ptr<RoomNotifier>& room,
                                   std::shared_ptr<ApiClient> client, WbBoard& board, std::function<void()> show)
    : board_(board),
      show_(std::move(show)),
      archive_(std::make_shared<WhiteboardArchive>(std::move(client))),
      pass_{.meetingId = std::move(meetingId)},
      following_(room->listen([this](const RoomState& now) { followRoom(now); })) {
  followRoom(room->state());
}

void WhiteboardKeeper::follow(const WhiteboardSession& session) {
  const bool isSame = session.isOpen() && session.boardUuid == session_.boardUuid;
  if (!isSame) {
    storeRest();
    recent_.clear();
  }
  session_ = session.isOpen() ? session : WhiteboardSession();
  if (!isSame && session_.isOpen()) loadTwice();
}

void WhiteboardKeeper::followRoom(const RoomState& room) {
  const bool isHere = room.meetingUuid == pass_.meetingId;
  if (isHere && room.token) pass_ = room.pass();
  const bool wasInside = std::exchange(isInside_, isHere && room.phase == RoomState::Phase::connected);
  if (!isInside_) return;
  if (!wasInside && session_.isOpen()) loadTwice();
  lookAfterTheGone(room);
}

/// Somebody who has lost the connection may never come back to store what they drew last. So another client does it,
/// after a pause that differs for each, so that not all of them do.
void WhiteboardKeeper::lookAfterTheGone(const RoomState& room) {
  const auto areGone = [&](const auto& entry) { return !room.find(entry.first); };
  const bool hadJustDrawn = std::ranges::any_of(
      drew_, [&](const auto& entry) { return areGone(entry) && Clock::now() - entry.second < kStoredByAll; });
  std::erase_if(drew_, areGone);
  if (!hadJustDrawn) return;
  storesForOthers_ = true;
  if (!next_.store.running()) next_.store.start(g_random_int_range(3, 10) * 1s, [this] { ensureStored(); });
}

void WhiteboardKeeper::noteOwn(WbOp op) {
  recent_.push_back({std::move(op), Clock::now()});
  if (++sinceStored_ >= kManyAtOnce || isEnding()) {
    ensureStored();
  } else {
    storeLater();
  }
}

void WhiteboardKeeper::noteOthers(const std::string& author) {
  drew_[author] = Clock::now();
  if (isEnding() && isHost_) storesForOthers_ = true, storeLater();
}

void WhiteboardKeeper::setSecondsLeft(std::optional<int> seconds, bool isHost) {
  const bool wasEnding = isEnding();
  const bool isNearTheEnd = seconds && *seconds * 1s <= kLastSeconds;
  isHost_ = isHost;
  mayEndUntil_ = isNearTheEnd ? Clock::now() + *seconds * 1s + kEndsLateBy : Clock::time_point();
  if (!isNearTheEnd || wasEnding) return;
  storesForOthers_ |= isHost;
  if (hasToStore()) ensureStored();
}

/// The second time is when everybody has stored what they did before.
void WhiteboardKeeper::loadTwice() {
  loadNow();
  loadLater();
}

void WhiteboardKeeper::loadNow() {
  spawn(loading_.run([this] { return load(); }));
}

void WhiteboardKeeper::loadLater() {
  next_.load.start(kStoredByAll, [this] { loadNow(); });
}

Task<void> WhiteboardKeeper::load() {
  std::chrono::milliseconds pause = 500ms;
  while (session_.isOpen()) {
    const std::string boardUuid = session_.boardUuid;
    const auto stored = co_await archive_->load(pass_, boardUuid);
    if (session_.boardUuid != boardUuid) continue;
    if (stored) {
      board_.add(*stored);
      co_return show_();
    }
    g_warning("Whiteboard catch-up failed: %s", stored.error().message.c_str());
    co_await sleepFor(pause);
    pause = std::min<std::chrono::milliseconds>(2 * pause, 10s);
  }
}

bool WhiteboardKeeper::hasUnstored() const {
  return session_.isOpen() && std::ranges::any_of(recent_, [](const Done& each) { return !each.stored; });
}

void WhiteboardKeeper::storeLater() {
  if (isEnding() && next_.store.running()) return;  // there may be no pause before the end
  next_.store.start(isEnding() ? kPauseAtTheEnd : kPause, [this] { ensureStored(); });
}

Task<void> WhiteboardKeeper::store() { co_await within(kStoreLimit, storeNow()); }

void WhiteboardKeeper::storeRest() {
  if (hasUnstored()) spawn(storeNow());
}

Task<void> WhiteboardKeeper::storeNow(bool isMerged) {
  if (!session_.isOpen()) co_return;
  next_.store.stop();
  sinceStored_ = 0;
  co_await archive_->store({pass_, session_.boardUuid, session_.title.value_or(""), board_, isMerged});
  if (hasToStore() && !next_.store.running()) storeLater();
}

/// One after another: each reads the whole board.
void WhiteboardKeeper::ensureStored() {
  spawn(storing_.run([this] { return storeWhatLacks(); }));
}

/// When two people store at the same time, neither sees what the other adds, and the later one wins. So what the user
/// has done counts as stored only once it was read there. Otherwise it is stored again.
Task<void> WhiteboardKeeper::storeWhatLacks() {
  if (!session_.isOpen()) co_return;
  next_.store.stop();
  sinceStored_ = 0;
  const std::string boardUuid = session_.boardUuid;
  const auto stored = co_await archive_->load(pass_, boardUuid);
  if (session_.boardUuid != boardUuid) co_return;
  bool lacksSome = hasUnstored();
  if (stored) {
    const auto isLacking = [&](const WbMark& mark) { return !stored->knows(mark->id); };
    lacksSome = std::exchange(storesForOthers_, false) && std::ranges::any_of(board_.marks(), isLacking);
    board_.add(*stored);
    show_();
    const auto now = Clock::now();
    for (Done& each : recent_) {
      const bool isThere = stored->includes(each.op) || !board_.includes(each.op);
      if (!each.stored && isThere && now - each.at >= kReplaceable) each.stored = now;
      lacksSome |= !each.stored && !isThere;
    }
    // While the user is away, the others haven't received what they did meanwhile.
    if (isInside_)
      std::erase_if(recent_, [&](const Done& each) { return each.stored && now - *each.stored > kRepeatedFor; });
  }
  if (lacksSome) co_return co_await storeNow(stored.has_value());
  if (hasToStore() && !next_.store.running()) storeLater();
}

}  // namespace app
