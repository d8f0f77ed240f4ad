// What a message says: to mark and copy, with its links to follow and the people in it easy to find.
#pragma once

#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

ui::El chatMessageText(const std::string& content, const std::shared_ptr<const ChatPlace>& place, bool isMine);

/// The message that another one answers.
ui::El chatQuote(const ChatReplyPreview& quoted);

}  // namespace app
