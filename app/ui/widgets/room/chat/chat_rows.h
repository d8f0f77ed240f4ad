// From messages to the rows of their list: where a day begins, and where a name has to be said again.
#pragma once

#include "providers/chat/chat_state.h"

namespace app {

struct ChatRow {
  std::string key;
  std::string day;  ///< only for the heading of a day, which has no message
  ChatMessage message;
  bool isMine = false;
  bool isFirst = true;  ///< the first of somebody's messages within one minute: shows their name and the time
  bool operator==(const ChatRow&) const = default;
};

/// `messages` are some of the chat's, which also tells who the user is.
std::vector<ChatRow> chatRows(const ChatMessages& messages, const ChatState& chat, bool showsEvents);

}  // namespace app
