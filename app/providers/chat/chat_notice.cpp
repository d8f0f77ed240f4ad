/*
 * Turns a chat message into the title and the one-line text of a notice. chatNotice() shortens
 * what chatPreview() returns, and puts general words where the sender's name or the preview is
 * empty.
 */
#include "providers/chat/chat_notice.h"

#include "l10n/texts.h"
#include "providers/chat/mentions.h"
#include "toolkit/name.h"
#include "toolkit/widgets/long_text.h"

namespace app {

static std::string kindOf(const ChatAttachment& file) {
  if (file.isImage()) return texts.chat_typeImage;
  if (file.isVideo()) return texts.chat_typeVideo;
  return file.isAudio() ? texts.chat_typeAudio : texts.chat_typeFile;
}

std::string chatPreview(const ChatMessageModel& message) {
  const std::string text = textInOneLine(message.content);
  if (message.attachments.empty()) return text;
  const std::string kind = kindOf(message.attachments.front());
  return text.empty() ? kind : kind + " · " + text;
}

ChatNotice chatNotice(const ChatMessageModel& message) {
  const std::string name = plainName(message.senderName);
  const std::string sender = name.empty() ? std::string(texts.room_participant) : name;
  constexpr ui::TextLimit kGlance{140, 140};
  // Shortened only after the kind of the attachment is in front, so that the kind stays and the
  // end of the text is what gives way.
  const std::string preview = ui::inOneLine(chatPreview(message), kGlance);
  return {.title = message.recipientChatId ? sender + " · " + std::string(texts.chat_messagePrivately) : sender,
          .text = preview.empty() ? std::string(texts.chat_newMessages) : preview};
}

}  // namespace app
