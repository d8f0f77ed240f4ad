/*
 * Reads a meeting's whiteboards anew; a failure only sets a flag beside the earlier ones, and
 * success clears it.
 */
#include "providers/meetings/meeting_whiteboards_provider.h"

namespace app {

Task<void> MeetingWhiteboardsNotifier::refresh() {
  auto boards = co_await boards_->listBoards(meetingId_);
  update([&](MeetingWhiteboards& now) {
    now.hasFailed = !boards;
    if (boards) now.boards = std::move(*boards);
  });
}

}  // namespace app
