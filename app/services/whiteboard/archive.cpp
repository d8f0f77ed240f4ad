/*
 * Loads stored whiteboards and uploads new copies, merged with what is stored. store() puts a copy
 * into `waiting_`, where a later one replaces an earlier one of the same board, and storeAll()
 * takes them out one by one, retrying with growing pauses. Parsing, merging and drawing happen in
 * the background.
 */
#include "services/whiteboard/archive.h"

#include <algorithm>

#include "core/utils/json.h"
#include "services/whiteboard/renderer.h"
#include "toolkit/async/keep_running.h"

using namespace std::chrono_literals;

namespace app {

constexpr int kMostFailures = 60;  // in ten minutes

Task<Result<WbBoard>> WhiteboardArchive::load(MeetingPass pass, std::string boardUuid) {
  auto stored = co_await boards_.fetchLiveBoard(std::move(pass), std::move(boardUuid));
  if (!stored) co_return std::unexpected(std::move(stored.error()));
  co_return co_await inBackground([json = std::move(*stored)] { return WbBoard::fromJson(json); });
}

Task<void> WhiteboardArchive::store(Copy copy) {
  // Keeps the archive alive until the coroutine ends.
  const auto self = shared_from_this();
  // An upload under way may change what is stored, so the copy's merge can be outdated by its
  // turn; add() then loads the board again.
  copy.isMerged &= !storing_.isRunning();
  waiting_.insert_or_assign(copy.boardUuid, std::move(copy));
  co_await storing_.run([this] { return storeAll(); });
}

Task<void> WhiteboardArchive::storeAll() {
  const KeepRunning untilStored;
  std::chrono::milliseconds pause = 1s;
  for (int failures = 0; !waiting_.empty() && failures < kMostFailures;) {
    const auto next = waiting_.begin();
    Copy copy = std::move(next->second);
    waiting_.erase(next);
    const auto added = co_await add(copy);
    if (added) continue;
    g_warning("Whiteboard snapshot upload failed: %s", added.error().message.c_str());
    const bool isRefused = added.error().status >= 400 && added.error().status < 500;
    // The service's 4xx won't change by repeating, so the copy is dropped without a pause.
    if (isRefused) continue;
    // During the pause others may store their marks, so the next try has to merge again.
    copy.isMerged = false;
    waiting_.emplace(copy.boardUuid, copy);  // unless there is a later one
    ++failures;
    co_await sleepFor(pause);
    // 1, 2, 4 and 8 seconds, then 10 each: 60 failures pause for 15 + 56 * 10 = 575 seconds.
    pause = std::min<std::chrono::milliseconds>(2 * pause, 10s);
  }
}

Task<Result<>> WhiteboardArchive::add(Copy copy) {
  const auto stored = copy.isMerged ? WbBoard() : co_await load(copy.pass, copy.boardUuid);
  if (!stored) co_return std::unexpected(stored.error());
  auto snapshot = co_await inBackground([copy, stored = *stored]() mutable {
    WbBoard& board = copy.board;
    board.add(stored);
    // Counted and drawn after the merge, so that number, picture and JSON describe the same marks.
    return WhiteboardSnapshot{.board = toJsonText(board.toJson()),
                              .opCount = int(board.marks().size()),
                              .title = copy.title,
                              .png = renderBoardPng(board.marks())};
  });
  co_return co_await boards_.uploadSnapshot(copy.pass, copy.boardUuid, std::move(snapshot));
}

}  // namespace app
