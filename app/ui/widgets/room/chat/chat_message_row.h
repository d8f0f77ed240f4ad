// One row of a chat: a message with its bubble, what happened in the meeting, or the name of a day.
#pragma once

#include "providers/chat/chat_sounds.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/chat/chat_rows.h"

namespace app {

/// Where rows stand, and what can be done there with a message. What is missing isn't offered.
struct ChatPlace {
  using Act = std::function<void(const ChatMessage&)>;

  std::string myChatId;
  std::shared_ptr<ChatLinks> links;
  bool dark = false;
  Act reply = nullptr, edit = nullptr, remove = nullptr, pin = nullptr, bookmark = nullptr, showReaders = nullptr;

  std::shared_ptr<ChatSounds> sounds = std::make_shared<ChatSounds>();
  std::shared_ptr<PictureCache> pictures = std::make_shared<PictureCache>(24 << 20);
};

ui::El chatMessageRow(const ChatRow& row, const std::shared_ptr<const ChatPlace>& place);

}  // namespace app
