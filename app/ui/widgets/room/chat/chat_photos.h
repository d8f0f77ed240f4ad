// The photos of a message, small and side by side. A press opens them large.
#pragma once

#include "ui/widgets/room/chat/chat_message_row.h"

namespace app {

/// `message` is the key of its row. The pictures are kept under it, because the links to them change.
ui::El chatPhotos(const std::vector<ChatAttachment>& photos, const std::string& message,
                  const std::shared_ptr<const ChatPlace>& place);

}  // namespace app
