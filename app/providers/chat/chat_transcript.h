// A chat as a text to keep.
#pragma once

#include "providers/chat/chat_state.h"

namespace app {

/// What the panel shows of a chat: the bookmarks of all conversations, or the open conversation.
ChatMessages shownMessages(const ChatState& chat, bool onlyBookmarks, bool showsEvents);

/// A line for each message, below a heading with the time.
std::string chatTranscript(const ChatMessages& messages, Time now);

}  // namespace app
