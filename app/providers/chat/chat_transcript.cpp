/*
 * Selects the messages that a view shows and writes messages as plain text. The two steps are
 * independent: chatTranscript() writes all that it is given, so leaving out events or other
 * conversations is up to shownMessages().
 */
#include "providers/chat/chat_transcript.h"

#include "core/utils/text.h"
#include "l10n/dates.h"
#include "l10n/texts.h"
#include "providers/chat/mentions.h"

namespace app {

static std::string bodyOf(const ChatMessageModel& message) {
  if (message.deleted) return "(" + std::string(texts.chat_deleted) + ")";
  std::string body = mentionsToDisplay(message.content);
  // The label stands in only for a missing text; beside a text, attachments aren't mentioned.
  if (trimmed(body).empty() && !message.attachments.empty()) body = "[" + std::string(texts.chat_attachment) + "]";
  return message.editedAt ? body + " (" + std::string(texts.chat_edited) + ")" : body;
}

static std::string lineOf(const ChatMessageModel& message) {
  if (message.isSystem()) return "— " + message.content + " —";
  const std::string time = message.sentAt ? formatDate(*message.sentAt, "h:mm a") : "";
  // An edited reply reads "    ↳ [3:05 PM] Ann: hi (edited)"; without a sending time the brackets
  // stay empty.
  return (message.replyTo ? "    ↳ [" : "[") + time + "] " + message.senderName + ": " + bodyOf(message);
}

ChatMessages shownMessages(const ChatState& chat, bool onlyBookmarks, bool showsEvents) {
  ChatMessages shown = onlyBookmarks ? chat.bookmarked() : chat.conversation(chat.activePeer);
  if (!showsEvents) std::erase_if(shown, [](const ChatMessage& message) { return isHiddenSystemEvent(*message); });
  return shown;
}

std::string chatTranscript(const ChatMessages& messages, Time now) {
  std::string transcript = std::string(texts.room_chat) + " — " + formatDate(now, localPattern("yMMMMd")) + " " +
                           formatDate(now, localPattern("jm")) + "\n" + std::string(40, '=') + "\n";
  for (const ChatMessage& message : messages) transcript += lineOf(*message) + "\n";
  return transcript;
}

}  // namespace app
