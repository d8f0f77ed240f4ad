// What the page behind a link says of itself. Nothing is there until that is known.
#pragma once

#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

ui::El chatLinkCard(const std::string& address, const ChatPlace& place);

}  // namespace app
