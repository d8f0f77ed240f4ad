/*
 * Loads the chat of a past meeting as the state that a history page watches. The chat of one
 * session comes from the meeting repository in one request, that of the whole meeting from
 * wholeHistory(), which asks with a growing limit. fetch() then drops what was said in breakout
 * rooms and builds the state from the rest.
 */
#include "providers/chat/chat_history_provider.h"

#include "core/utils/hand_over.h"
#include "data/datasources/chat_remote_datasource.h"
#include "data/repositories/meeting_repository.h"

namespace app {

/// A full reply may hide older messages.
static Task<Result<std::vector<ChatMessageModel>>> wholeHistory(std::string meetingId) {
  const auto chats = chatRemoteDatasourceProvider();
  // Each round asks for everything again, so there are no pages to join. With 700 messages the
  // reply to 500 is full, so 1000 are asked for, and 700 < 1000 ends the loop.
  for (int limit = 500;; limit *= 2) {
    auto history = co_await chats->getHistory({.meetingId = meetingId}, {}, limit);
    if (!history) co_return std::unexpected(history.error());
    if (int(history->messages.size()) < limit) co_return std::move(history->messages);
  }
}

static Task<Result<ChatMessages>> fetch(PastChat chat) {
  const auto meetings = meetingRepositoryProvider();
  const auto said =
      co_await (chat.sessionId ? meetings->sessionChat(chat.meetingId, *chat.sessionId) : wholeHistory(chat.meetingId));
  if (!said) co_return std::unexpected(said.error());
  std::vector<ChatMessageModel> inMainRoom;
  std::ranges::copy_if(*said, std::back_inserter(inMainRoom), [](const auto& one) { return !one.breakoutRoomId; });
  co_return withHistory({}, inMainRoom, true);
}

ChatHistoryNotifier::ChatHistoryNotifier(PastChat chat)
    : AccountNotifier([chat] { return fetch(chat); }), chat_(std::move(chat)) {}

Task<Result<std::string>> ChatHistoryNotifier::transcript() {
  const auto meetings = meetingRepositoryProvider();
  // Asks the service anew instead of using the loaded state, so the breakout room filter of
  // fetch() has no part in it.
  return chat_.sessionId ? meetings->exportSessionChat(chat_.meetingId, *chat_.sessionId)
                         : meetings->exportMeetingChat(chat_.meetingId);
}

std::string transcriptName(const PastChat& chat, const std::string& title) {
  const std::string name = safeFileName(title);
  if (chat.sessionId) return (name.empty() ? "chat-session-" + std::to_string(*chat.sessionId) : name) + ".txt";
  return (name.empty() ? "chat-" + chat.meetingId : name) + "-chat.txt";
}

}  // namespace app
