// The chat of a meeting, with something of everything in it.
#pragma once

#include "look/screens.h"
#include "providers/chat/chat_state.h"

/// What the user "u:1" reads in the meeting "standup".
app::ChatState sampleChat();
/// So many short messages of several people.
app::ChatState longChat(int count);

/// Stands in for all meetings' chats until the page goes.
ui::El withChat(const app::ChatState& chat, const std::function<ui::El()>& page);

std::vector<Screen> chatScreens();
