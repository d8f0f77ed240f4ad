/*
 * Decides what can be done with a message and offers it in a menu. One table of conditions yields
 * the actions in groups, the menu button turns these into labelled items with dividers, and a
 * choice is passed to the callback of the place. Copying is the exception and is done here. The
 * rows use the same table to decide whether a message gets a menu button at all.
 */
#include "ui/widgets/room/chat/chat_message_menu.h"

#include "providers/chat/mentions.h"
#include "ui/widgets/common/clipboard.h"

using namespace ui;

namespace app {

using enum ChatMessageAction;

// An action needs both a fitting message and a callback in the place, except copy, which needs
// only text. For somebody else's sent text message in the open conversation, with all callbacks
// set, the result is {bookmark}, {copy, quote}, {pin}. The order in the table is the order within
// a group.
std::vector<std::vector<ChatMessageAction>> chatMessageActions(const ChatRow& row, const ChatPlace& place) {
  const ChatMessageModel& message = *row.message;
  if (message.deleted) return {};
  const bool isSent = message.id.has_value();
  const struct {
    int group;
    ChatMessageAction action;
    bool isOffered;
  } all[] = {
      {0, bookmark, isSent && place.bookmark},
      {1, copy, !message.content.empty()},
      {1, quote, isSent && place.reply},
      {1, edit, isSent && place.edit && row.isMine && message.contentType == "TEXT"},
      {2, pin, isSent && place.pin && !message.recipientChatId},
      {3, remove, isSent && place.remove && row.isMine},
  };
  // One entry for each group number in the table, 0 to 3. A higher number there needs a larger
  // vector here, as the index isn't checked.
  std::vector<std::vector<ChatMessageAction>> groups(4);
  for (const auto& one : all)
    if (one.isOffered) groups[std::size_t(one.group)].push_back(one.action);
  std::erase_if(groups, [](const auto& group) { return group.empty(); });
  return groups;
}

namespace {

// Bookmark and pin are switches, so their labels name the opposite of the message's present state.
std::string labelOf(ChatMessageAction action, const ChatMessageModel& message) {
  switch (action) {
    case bookmark:
      return message.bookmarked ? texts.chat_removeBookmark : texts.chat_bookmark;
    case copy:
      return texts.chat_copy;
    case quote:
      return texts.chat_quote;
    case edit:
      return texts.commonEdit;
    case pin:
      return message.pinnedAt ? texts.chat_unpin : texts.chat_pinForEveryone;
    case remove:
      return texts.commonDelete;
  }
  return "";
}

void carryOut(ChatMessageAction action, const ChatMessage& message, const ChatPlace& place) {
  switch (action) {
    case bookmark:
      return place.bookmark(message);
    case copy:
      return copyToClipboard(mentionsToDisplay(message->content));
    case quote:
      return place.reply(message);
    case edit:
      return place.edit(message);
    case pin:
      return place.pin(message);
    case remove:
      return place.remove(message);
  }
}

}  // namespace

El chatMessageMenuButton(const ChatRow& row, const std::shared_ptr<const ChatPlace>& place) {
  // Works on its own copy of the row and a shared place, as it runs after this function has
  // returned. The actions are worked out on each call, from what the place offers by then.
  const auto items = [row, place] {
    std::vector<MenuItem<ChatMessageAction>> items;
    for (const auto& group : chatMessageActions(row, *place))
      for (const auto& action : group)
        items.push_back({action,
                         labelOf(action, *row.message),
                         "",
                         {.destructive = action == remove, .divider = &action == &group.front() && !items.empty()}});
    return items;
  };
  const auto choose = [message = row.message, place](ChatMessageAction action) { carryOut(action, message, *place); };
  return anchoredMenuButton(iconButton("more_horiz", texts.room_more, "chat-more", nullptr, 18).id("chat-more"), items,
                            choose, {.css = place->dark ? "room-menu chat-menu" : "chat-menu", .minWidth = 132});
}

}  // namespace app
