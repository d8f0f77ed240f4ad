// What somebody said, with all that belongs to it: what it answers, photos and files, the page behind a link.
#pragma once

#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

ui::El chatBubble(const ChatRow& row, const std::shared_ptr<const ChatPlace>& place);

}  // namespace app
