// Below a message of the user's own: one tick, it has arrived; two, somebody has seen it. A press says who.
#pragma once

#include "providers/chat/chat_provider.h"
#include "toolkit/widgets/element.h"

namespace app {

ui::El chatTicks(const ChatMessage& message, const std::shared_ptr<ChatNotifier>& chat);

}  // namespace app
