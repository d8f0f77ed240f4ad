// What one can do with a message.
#pragma once

#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

enum class ChatMessageAction { bookmark, copy, quote, edit, pin, remove };

/// In groups, as the menu shows them. A message that is still being sent can only be copied.
std::vector<std::vector<ChatMessageAction>> chatMessageActions(const ChatRow& row, const ChatPlace& place);

ui::El chatMessageMenuButton(const ChatRow& row, const std::shared_ptr<const ChatPlace>& place);

}  // namespace app
