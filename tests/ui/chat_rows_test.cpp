/*
 * Checks the plain functions behind the chat's rows, without a window: how messages are grouped
 * under days and senders, what a message's menu offers, how a file's size is written and which
 * address opens it. Small helpers build messages and turn the results into short strings, so that
 * a whole list of rows or a menu can be compared at once.
 */
#include "ui/widgets/room/chat/chat_rows.h"

#include <gtest/gtest.h>

#include "l10n/texts.h"
#include "ui/widgets/room/chat/chat_file_tile.h"
#include "ui/widgets/room/chat/chat_message_menu.h"

using namespace app;
using namespace std::chrono;

namespace {

constexpr sys_seconds kMorning = sys_days(2026y / 3 / 29) + 10h + 42min;

// The content is the id as text, by which shape() tells the messages apart. Without a recipient
// the message is for everybody.
ChatMessageModel said(std::int64_t id, const char* who, system_clock::duration after, const char* to = nullptr) {
  return {.id = id,
          .senderChatId = who,
          .senderName = who,
          .recipientChatId = to ? std::optional<std::string>(to) : std::nullopt,
          .content = std::to_string(id),
          .sentAt = kMorning + after};
}

ChatMessageModel event(std::int64_t id, const char* kind, system_clock::duration after) {
  ChatMessageModel message = said(id, "", after);
  message.messageType = "SYSTEM";
  message.eventType = kind;
  return message;
}

/// "day" for a heading, "2" for a message whose sender is named, "+3" for one that only goes on.
std::string shape(const std::vector<ChatMessageModel>& messages, bool showsEvents = false) {
  // A row without a message is a day's heading. Other rows give their content, with a plus when
  // the sender isn't named again.
  ChatState chat{.myChatId = "u:1"};
  for (const auto& message : messages) chat.messages.push_back(std::make_shared<const ChatMessageModel>(message));
  std::string all;
  for (const ChatRow& row : chatRows(chat.messages, chat, showsEvents))
    all += (all.empty() ? "" : " ") + (row.message ? (row.isFirst ? "" : "+") + row.message->content : "day");
  return all;
}

TEST(ChatRows, NameThePersonAnewWheneverItMayBeUnclear) {
  auto undated = said(1, "u:2", 0s);
  undated.sentAt = std::nullopt;
  const auto joined = event(2, "PARTICIPANT_JOINED", 5s);
  EXPECT_EQ(shape({}), "");
  // The minute counts from the message that names the sender, not from the one before: 59 s still
  // goes on, while 60 s is named anew though only 1 s has passed since the last.
  EXPECT_EQ(shape({said(1, "u:2", 0s), said(2, "u:2", 59s), said(3, "u:2", 60s)}), "day 1 +2 3");
  // The third has the same sender as the second, but goes to one person only, so it must not look
  // like a part of what everybody reads.
  EXPECT_EQ(shape({said(1, "u:2", 0s), said(2, "u:3", 1s), said(3, "u:3", 2s, "u:1")}), "day 1 2 3");
  // An event that isn't shown leaves the group whole. Once it is shown, it stands between the two
  // messages and the sender is named again. The start of a recording is shown in either case.
  EXPECT_EQ(shape({said(1, "u:2", 0s), joined, said(3, "u:2", 9s)}), "day 1 +3");
  EXPECT_EQ(shape({said(1, "u:2", 0s), joined, said(3, "u:2", 9s)}, true), "day 1 2 3");
  EXPECT_EQ(shape({said(1, "u:2", 0s), event(2, "RECORDING_STARTED", 5s), said(3, "u:2", 9s)}), "day 1 2 3");
  EXPECT_EQ(shape({said(1, "u:2", 0s), said(2, "u:2", 24h)}), "day 1 day 2");
  // A message without a time gets no heading, and the first dated one after it opens a day and
  // names its sender again.
  EXPECT_EQ(shape({undated, said(2, "u:2", 0s)}), "1 day 2");
}

TEST(ChatRows, StayTheSameWhenTheServerHasTheMessage) {
  ChatMessageModel sending = said(0, "u:1", 0s);
  sending.id = std::nullopt;
  sending.clientMessageId = "abc";
  ChatMessageModel sent = sending;
  sent.id = 7;
  const auto keyOf = [](const ChatMessageModel& message) {
    const ChatState chat{.myChatId = "u:1", .messages = {std::make_shared<const ChatMessageModel>(message)}};
    // The day's heading comes first, so the last row is the message's own. Its key must stay the
    // same when the id arrives, and here only the client's id is common to both.
    return chatRows(chat.messages, chat, false).back().key;
  };
  EXPECT_EQ(keyOf(sending), keyOf(sent));
}

// Clocks are put forward in the night to this day, which has 23 hours.
TEST(ChatRows, CallYesterdayByItsNameAlsoAfterAShortDay) {
  const auto today = floor<days>(system_clock::now());
  const auto heading = [](system_clock::time_point time) {
    ChatMessageModel message = said(1, "u:2", 0s);
    message.sentAt = time;
    const ChatState chat{.messages = {std::make_shared<const ChatMessageModel>(message)}};
    return chatRows(chat.messages, chat, false).front().day;
  };
  EXPECT_EQ(heading(system_clock::now()), texts.homeToday);
  // One minute before midnight belongs to yesterday by the calendar, however few hours the day
  // had.
  EXPECT_EQ(heading(today - 1min), texts.chat_yesterday);
  EXPECT_EQ(heading(kMorning), "March 29, 2026");
}

TEST(ChatMessageMenu, OffersWhatCanBeDone) {
  const auto act = [](const ChatMessage&) {};
  // An action is offered only where the place has a function for it, so a place with none leaves
  // just what needs no function.
  const ChatPlace meeting{.reply = act, .edit = act, .remove = act, .pin = act, .bookmark = act}, past;
  const auto offered = [](const ChatMessageModel& message, const ChatPlace& place) {
    std::string all;
    const ChatRow row{.message = std::make_shared<const ChatMessageModel>(message),
                      .isMine = message.senderChatId == "u:1"};
    for (const auto& group : chatMessageActions(row, place)) {
      if (!all.empty()) all += "|";
      // The action's number picks its letter, so this string must keep the order of the enum's
      // values. A bar parts the groups.
      for (const ChatMessageAction action : group) all += "bcqepr"[int(action)];
    }
    return all;
  };
  ChatMessageModel mine = said(1, "u:1", 0s), photo = mine, sending = mine, deleted = mine;
  photo.content = "";
  photo.contentType = "IMAGE";
  sending.id = std::nullopt;
  deleted.deleted = true;
  EXPECT_EQ(offered(mine, meeting), "b|cqe|p|r");
  // With no text, c and e are missing; a message to one person has no p, and somebody else's has
  // neither e nor r.
  EXPECT_EQ(offered(photo, meeting), "b|q|p|r");
  EXPECT_EQ(offered(said(1, "u:2", 0s), meeting), "b|cq|p");
  EXPECT_EQ(offered(said(1, "u:1", 0s, "u:2"), meeting), "b|cqe|r");
  EXPECT_EQ(offered(sending, meeting), "c");  // to edit it would send it twice
  EXPECT_EQ(offered(deleted, meeting), "");
  EXPECT_EQ(offered(mine, past), "c");
  EXPECT_EQ(offered(photo, past), "");
}

TEST(ChatFile, SaysHowLargeItIs) {
  const std::pair<std::int64_t, const char*> cases[] = {
      {0, "0 B"},           {1023, "1023 B"},    {1024, "1 KB"},          {1536, "2 KB"},
      {1048575, "1024 KB"}, {1048576, "1.0 MB"}, {3LL << 30, "3072.0 MB"}};
  // Kilobytes are rounded to whole ones, 1536 / 1024 = 1.5 to 2. The unit is chosen before
  // rounding, so one byte less than a megabyte reads 1024 KB. Megabytes are the largest unit.
  for (const auto& [bytes, text] : cases) EXPECT_EQ(fileSizeText(bytes), text);
}

TEST(ChatFile, DocumentsAreReadAndOthersAreSaved) {
  const ChatAttachmentLinks links{.viewUrl = "view?a=1", .downloadUrl = "save"};
  const auto opens = [&](const char* name, const char* type, const char* viewer = "") {
    return addressToOpen({.fileName = name, .mimeType = type}, links, viewer);
  };
  EXPECT_EQ(opens("a.txt", "text/plain"), "view?a=1");
  EXPECT_EQ(opens("a.pdf", "application/pdf", "https://v.example"), "view?a=1");
  EXPECT_EQ(opens("a.bin", "application/octet-stream", "https://v.example"), "save");
  // The type says nothing here, so the last ending of the name decides, in capitals or not.
  EXPECT_EQ(opens("a.b.DOCX", "application/octet-stream"), "view?a=1");
  // The address becomes one parameter of the viewer's, so its own question mark and equals sign
  // are escaped as %3F and %3D.
  EXPECT_EQ(opens("a.b.DOCX", "application/octet-stream", "https://v.example"), "https://v.example?src=view%3Fa%3D1");
  EXPECT_EQ(addressToOpen({.fileName = "docx"}, {.viewUrl = "view"}, ""), "view");
  // With no address to show, the viewer isn't opened either.
  EXPECT_EQ(addressToOpen({.fileName = "a.txt"}, {}, "https://v.example"), "");
}

}  // namespace
