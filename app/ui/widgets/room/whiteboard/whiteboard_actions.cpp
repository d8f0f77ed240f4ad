/*
 * Carries out commands on a meeting's whiteboard, which it looks up by the meeting's id. The
 * closing and clearing functions that ask first go on only after a yes, while
 * openOrCloseWhiteboard and letEverybodyDraw act at once. Where the whiteboard answers false,
 * tellIfNot shows a toast on the owner.
 */
#include "ui/widgets/room/whiteboard/whiteboard_actions.h"

using namespace ui;

namespace app {
namespace {

Future<std::optional<bool>> ask(const Component& owner, const char* title, const char* message, const char* confirm) {
  return showAppConfirm(
      owner.root(), {.title = title, .message = message, .confirmLabel = confirm, .kind = AppModalKind::destructive});
}

void tellIfNot(bool done, const Component& owner) {
  if (!done) showAppToast(owner.root(), texts.room_connectingRealtime);
}

}  // namespace

Task<void> openOrCloseWhiteboard(const Component& owner, std::string meetingId, bool open) {
  const auto board = whiteboardNotifierProvider(meetingId);
  // Opening answers at once, while closing is awaited; both results end in the same toast.
  tellIfNot(open ? board->open() : co_await board->close(), owner);
}

// The id is taken by value, since the coroutine needs it after the dialog, when a caller's string
// may be gone.
Task<void> closeWhiteboardAfterAsking(const Component& owner, std::string meetingId) {
  const auto yes =
      co_await ask(owner, texts.room_whiteboardCloseTitle, texts.room_whiteboardCloseBody, texts.room_whiteboardClose);
  // Compared with true because the answer is an optional: a plain test would also take a given
  // "no" for consent.
  if (yes == true) tellIfNot(co_await whiteboardNotifierProvider(meetingId)->close(), owner);
}

Task<void> clearWhiteboard(const Component& owner, std::string meetingId) {
  const auto yes =
      co_await ask(owner, texts.room_whiteboardClearTitle, texts.room_whiteboardClearBody, texts.room_whiteboardClear);
  if (yes == true) tellIfNot(whiteboardNotifierProvider(meetingId)->clear(), owner);
}

Task<void> clearParticipantInk(const Component& owner, std::string meetingId) {
  const auto yes = co_await ask(owner, texts.room_whiteboardClearParticipantsTitle,
                                texts.room_whiteboardClearParticipantsBody, texts.room_whiteboardClearParticipants);
  if (yes == true) whiteboardNotifierProvider(meetingId)->clearParticipantInk();
}

void letEverybodyDraw(const Component& owner, const std::string& meetingId, bool everybody) {
  tellIfNot(whiteboardNotifierProvider(meetingId)->setAllowAllDraw(everybody), owner);
}

}  // namespace app
