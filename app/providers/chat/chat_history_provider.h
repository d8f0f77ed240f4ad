// What was said in meetings that are over.
//
//   const auto history = std::make_shared<ChatHistoryNotifier>(PastChat{.meetingId = id});   for one page
//   watch(root(), history, [this](const AccountData<ChatMessages>& chat) { ... });
#pragma once

#include "providers/account_notifier.h"
#include "providers/chat/chat_state.h"

namespace app {

struct PastChat {
  std::string meetingId;
  std::optional<std::int64_t> sessionId = {};  ///< one of its sessions; none: all of them
};

/// Without what was said in breakout rooms.
class ChatHistoryNotifier : public AccountNotifier<ChatMessages> {
 public:
  explicit ChatHistoryNotifier(PastChat chat);

  /// The chat as a text to keep, as the service writes it.
  Task<Result<std::string>> transcript();

 private:
  const PastChat chat_;
};

/// The name for its file.
std::string transcriptName(const PastChat& chat, const std::string& title);

}  // namespace app
