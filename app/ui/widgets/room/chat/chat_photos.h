// The photos of a message, small and side by side. A press opens them large.
#pragma once

#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

ui::El chatPhotos(const std::vector<ChatAttachment>& photos, const std::shared_ptr<const ChatPlace>& place);

}  // namespace app
