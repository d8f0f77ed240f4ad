// The rows of a chat: messages with their bubbles, what happened in the meeting, and the names of days.
//
//   auto* list = new LongList(LongList::Opens::atEnd);   what was said in a past meeting, to read
//   const ChatState chat{.myChatId = me, .messages = messages};
//   showChatRows(*list, chatRows(messages, chat, false),
//                std::make_shared<ChatPlace>(ChatPlace{.myChatId = me, .links = chatLinksProvider(meetingId)}));
#pragma once

#include "providers/chat/chat_provider.h"
#include "providers/chat/chat_sounds.h"
#include "toolkit/widgets/long_list.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/chat_rows.h"

namespace app {

/// Where rows stand, and what can be done there with a message. What is missing isn't offered.
struct ChatPlace {
  using Act = std::function<void(const ChatMessage&)>;

  std::string myChatId;
  std::shared_ptr<ChatLinks> links;
  bool dark = false;
  Act reply = nullptr, edit = nullptr, remove = nullptr, pin = nullptr, bookmark = nullptr;
  std::shared_ptr<ChatNotifier> chat = nullptr;  ///< of a running meeting: it tells who has read what

  std::shared_ptr<ChatSounds> sounds = std::make_shared<ChatSounds>();
  std::shared_ptr<PictureCache> pictures = std::make_shared<PictureCache>(24 << 20);
};

/// The list stands inside the class "dark" if the place is dark.
void showChatRows(ui::LongList& list, std::vector<ChatRow> rows, const std::shared_ptr<const ChatPlace>& place);

}  // namespace app
