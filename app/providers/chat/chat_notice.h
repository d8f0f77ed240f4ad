// The notice of a chat message whose conversation isn't on screen.
#pragma once

#include "data/models/chat_models.h"

namespace app {

/// One line: what it says, with the kind of its first attachment in front. Empty if it holds neither.
std::string chatPreview(const ChatMessageModel& message);

struct ChatNotice {
  std::string title, text;  ///< "Anna Berger · Message privately", "Hi"
  bool operator==(const ChatNotice&) const = default;
};
ChatNotice chatNotice(const ChatMessageModel& message);

}  // namespace app
