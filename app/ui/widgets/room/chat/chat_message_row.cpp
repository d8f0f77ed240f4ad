/*
 * Turns each ChatRow into a widget and hands the rows to the list together with their keys. A row
 * without a message is the name of a day, a system message is a centred event line, and the rest
 * get a bubble with a header, notes and actions around it. Own messages stand at the end side and
 * others at the start side beside an avatar column. What the place lacks, such as a reply callback
 * or a running chat, leaves out the matching part.
 */
#include "ui/widgets/room/chat/chat_message_row.h"

#include "core/utils/initials.h"
#include "l10n/dates.h"
#include "providers/chat/chat_notice.h"
#include "ui/widgets/room/chat/chat_bubble.h"
#include "ui/widgets/room/chat/chat_message_menu.h"
#include "ui/widgets/room/chat/chat_ticks.h"

using namespace ui;

namespace app {
namespace {

constexpr int kAvatar = 30;

std::string clockOf(const ChatMessageModel& message) {
  return message.sentAt ? formatDate(*message.sentAt, localPattern("jm")) : "";
}

// An event of another kind, or of none, shows the content it came with.
std::string eventText(const ChatMessageModel& event) {
  const std::string kind = event.eventType.value_or("");
  if (kind == "MEETING_STARTED") return texts.chat_eventMeetingStarted;
  if (kind == "MEETING_ENDED") return texts.chat_eventMeetingEnded;
  if (kind == "PARTICIPANT_JOINED") return texts.chat_eventJoined(event.senderName);
  if (kind == "PARTICIPANT_LEFT") return texts.chat_eventLeft(event.senderName);
  return event.content;
}

El eventRow(const ChatMessageModel& event) {
  const El words = paragraph(eventText(event)).centered();
  return row(8, {words, text(clockOf(event), "chat-time")}).css("chat-event").align(kCenter);
}

// The name is left out of one's own messages, and an empty name is replaced by a general word.
// While a message is on its way, that is said in place of the time.
El header(const ChatMessageModel& message, bool isMine) {
  const El line = row(6);
  const std::string& name = message.senderName;
  if (!isMine) line.add(text(name.empty() ? std::string(texts.room_participant) : name, "chat-name"));
  return line.add(text(message.isOnItsWay() ? texts.chat_sending : clockOf(message), "chat-time"));
}

/// Below the bubble: who has seen it, and what one can do.
El actions(const ChatRow& row, const std::shared_ptr<const ChatPlace>& place) {
  const ChatMessageModel& message = *row.message;
  const El line = ui::row(6).css("chat-actions");
  // Ticks need a message that has an id and is no longer pending, and a running chat that knows
  // who has read it.
  if (row.isMine && message.id && !message.pending && place->chat) line.add(chatTicks(row.message, place->chat));
  // One's own messages have no reply button, but the menu's quote action calls the same callback
  // for them.
  if (!row.isMine && message.id && place->reply) {
    const auto reply = [place, message = row.message] { place->reply(message); };
    line.add(pressable(text(texts.chat_reply), texts.chat_reply, "chat-reply", reply).id("chat-reply"));
  }
  if (message.bookmarked) line.add(icon("bookmark-fill", 14).css("chat-bookmarked"));
  // Asks the same function that fills the menu, so a row without actions gets no button.
  if (!chatMessageActions(row, *place).empty()) line.add(chatMessageMenuButton(row, place));
  return line;
}

// The order of the checks matters: a day has no message to read, so it must be dealt with before
// the message is dereferenced.
El chatMessageRow(const ChatRow& chatRow, const std::shared_ptr<const ChatPlace>& place) {
  if (!chatRow.message) return text(chatRow.day, "chat-day").align(kCenter);
  const ChatMessageModel& message = *chatRow.message;
  if (message.isSystem()) return eventRow(message);

  const GtkAlign side = chatRow.isMine ? kEnd : kStart;
  const El said = column(4).expand();
  // Only a row marked as first carries the header, and the avatar further below follows the same
  // mark.
  if (chatRow.isFirst) said.add(header(message, chatRow.isMine).align(side));
  said.add(chatBubble(chatRow, place).align(side));
  if (!message.refusal.empty()) said.add(paragraph(texts.chat_notSent(message.refusal), "chat-not-sent").align(side));
  if (!message.deleted) said.add(actions(chatRow, place).align(side));
  const El line = row(8).css("chat-row").css("first", chatRow.isFirst).css("mine", chatRow.isMine);
  line.css("private", message.recipientChatId.has_value());
  if (!chatRow.isMine) {
    // Later rows get an empty box of the same width, 30, so that their bubbles line up with the
    // first. Its height is -1, which leaves it to the content and doesn't stretch a short row.
    const El avatar = chatRow.isFirst ? text(initialsOf(message.senderName), "chat-avatar").centered() : row(0);
    line.add(avatar.size(kAvatar, chatRow.isFirst ? kAvatar : -1).align(kStart, kStart));
  }
  // The whole row gets one label of sender, time and content. A deleted message gives only the
  // note that it was deleted.
  const std::string what = message.deleted ? texts.chat_deleted : chatPreview(message);
  return line.add(said).label(message.senderName + ", " + clockOf(message) + ": " + what);
}

}  // namespace

void showChatRows(LongList& list, std::vector<ChatRow> rows, const std::shared_ptr<const ChatPlace>& place) {
  list.root().css("chat-rows");
  showItems(list, std::move(rows), &ChatRow::key, [place](const ChatRow& row) { return chatMessageRow(row, place); });
}

}  // namespace app
