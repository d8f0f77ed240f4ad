// From messages to the rows of their list: where a day begins, and where a name has to be said again.
#pragma once

#include "providers/chat/chat_state.h"

namespace app {

struct ChatRow {
  std::string key;
  std::string day;  ///< of a heading between messages, which has no message
  ChatMessage message;
  bool isMine = false;
  bool isFirst = true;  ///< of what somebody says within one minute: has their name and the time
  bool operator==(const ChatRow&) const = default;
};

/// `messages` are some of the chat's, which also tells who the user is.
std::vector<ChatRow> chatRows(const ChatMessages& messages, const ChatState& chat, bool showsEvents);

}  // namespace app
