/*
 * Checks the parts of the chat that need no server: whom one may write to, what a notice says, and
 * how mentions are marked, shown and recognised. People, messages and rooms are built by hand,
 * given to plain functions and types, and the results compared as whole values. A mention is
 * stored as @[name](id) and read as @name.
 */
#include "providers/chat/chat_people.h"

#include <gtest/gtest.h>

#include "providers/chat/chat_notice.h"
#include "providers/chat/mentions.h"

namespace app {
namespace {

ChatMessage from(std::int64_t id, const char* sender, const char* to = nullptr) {
  const auto recipient = to ? std::optional<std::string>(to) : std::nullopt;
  return std::make_shared<const ChatMessageModel>(ChatMessageModel{
      .id = id, .senderChatId = sender, .senderName = std::string("Name of ") + sender, .recipientChatId = recipient});
}
media::ParticipantPtr there(const char* name, const char* metadata, const char* identity = "") {
  return std::make_shared<const media::Participant>(
      media::Participant{.identity = identity, .name = name, .metadata = metadata});
}

TEST(ChatPeople, AreThoseInTheMeetingAndThoseOneWroteWith) {
  const ChatState chat{.myChatId = "u:1", .messages = {from(1, "u:2"), from(2, "g:x", "u:1"), from(3, "u:1", "u:3")}};
  const RoomState room{
      .participants = {there("Anna", R"({"chatId":"u:1"})"), there("Ben", R"({"chatId" : "u:2", "role": "host"})"),
                       there("", R"({"role":"none","chatId":"g:x"})"), there("Telephone", "no metadata", "guest-phone"),
                       there("Dora", R"({"chatId":"u:4"})", "dora")}};
  // u:3, with message 3, stands before g:x, with message 2; those without a private message
  // follow. u:3 was never heard from and isn't in the room, hence "Participant", while g:x has an
  // empty name there and takes the one from its message. Ben's flag comes from his role, Dora's
  // from her identity in the set. Oneself and the telephone, which has no chat id, are left out.
  EXPECT_EQ(chatPeople(chat, room, {"dora"}),
            (std::vector<ChatPerson>{
                {"u:3", "Participant"}, {"g:x", "Name of g:x"}, {"u:2", "Ben", true}, {"u:4", "Dora", true}}));
}

TEST(ChatPeople, MayWriteWhereTheHostLetsThem) {
  struct Case {
    const char* permission;
    bool group, host, other;
    std::size_t offered;
    bool hasNote;
  };
  // group, host and other are the answers for everyone, u:1 and u:2. An unknown permission blocks
  // nobody, but offers no one and gives no note.
  for (const Case& each :
       {Case{"EVERYONE", true, true, true, 2, false}, Case{"HOSTS_ONLY", false, true, false, 1, true},
        Case{"GROUP_ONLY", true, false, false, 0, true}, Case{"NO_ONE", false, false, false, 0, true},
        Case{"SOMETHING_NEW", true, true, true, 0, false}}) {
    SCOPED_TRACE(each.permission);
    ChatPeople people{.all = {{"u:1", "Host", true}, {"u:2", "Other"}}, .permission = each.permission};
    EXPECT_EQ(people.mayWriteTo(""), each.group);
    EXPECT_EQ(people.mayWriteTo("u:1"), each.host);
    EXPECT_EQ(people.mayWriteTo("u:2"), each.other);
    EXPECT_EQ(people.offered().size(), each.offered);
    EXPECT_EQ(!people.blockedNote().empty(), each.hasNote);
    EXPECT_EQ(ChatPeople{.permission = each.permission}.offersNewChat(), each.offered > 0) << "for who is alone";
    // A moderator stands above the permission: even under "NO_ONE" the offer goes from 0 people to
    // 2.
    people.isModerator = true;
    EXPECT_TRUE(people.mayWriteTo("") && people.mayWriteTo("u:2") && people.offered().size() == 2);
  }
}

TEST(ChatNotice, SaysWhoWritesWhat) {
  ChatMessageModel message{.senderName = "Anna", .content = " Hi @[Ben](u:2),\nlook "};
  // The outer spaces go, the line break becomes a space, and the mention is read as a name.
  EXPECT_EQ(chatNotice(message), (ChatNotice{"Anna", "Hi @Ben, look"}));
  message.recipientChatId = "u:2";
  message.attachments = {{.mimeType = "image/png"}, {.mimeType = "audio/ogg"}};
  EXPECT_EQ(chatNotice(message), (ChatNotice{"Anna · Message privately", "Photo · Hi @Ben, look"}));
  EXPECT_EQ(chatNotice({.senderName = "", .attachments = {{}}}), (ChatNotice{"Participant", "File"}));
  EXPECT_EQ(chatNotice({.senderName = "Anna"}), (ChatNotice{"Anna", "New messages"}));
}

TEST(Mentions, AreReadAsNames) {
  const std::string text = "Hi " + mentionMarkup("Ann [Lee]", "u:3") + ", @[x](y) @[" + mentionMarkup("B", "g:4");
  // The closing bracket in "Ann [Lee]" is left out, as it would end the name too early. The
  // opening one may stay.
  EXPECT_EQ(text, "Hi @[Ann [Lee](u:3), @[x](y) @[@[B](g:4)");
  // Without a kind and something after it, as in (y) or (u:), it is no mention and stays as typed.
  EXPECT_EQ(mentionsToDisplay("Hi @[Ann](u:3), @[x](y) @[a](u:) @["), "Hi @Ann, @[x](y) @[a](u:) @[");
  EXPECT_EQ(splitAtMentions("@[Ann](u:3)@[Bo](g:4)!"),
            (std::vector<TextPiece>{{"@Ann", "u:3"}, {"@Bo", "g:4"}, {"!"}}));
}

}  // namespace
TEST(Mentions, BeginWithAWordOfTheirOwn) {
  const std::string longest(40, 'a');
  // An @ inside a word starts nothing, and a space ends the name. A lone @ gives an empty name,
  // which differs from none. 40 letters are still accepted, 41 are not.
  const std::pair<std::string, std::optional<std::string>> cases[] = {{"hello @an", "an"},
                                                                      {"@", ""},
                                                                      {"a\n@É", "É"},
                                                                      {"ann@example", std::nullopt},
                                                                      {"@ann lee", std::nullopt},
                                                                      {"@" + longest, longest},
                                                                      {"@a" + longest, std::nullopt}};
  for (const auto& [text, name] : cases) EXPECT_EQ(mentionBefore(text), name) << text;
}

TEST(Mentions, FindAgainWhoIsNamedOnceMore) {
  const std::string ann = mentionMarkup("Ann", "u:1"), annLee = mentionMarkup("Ann Lee", "u:2");
  EXPECT_EQ(withTypedMentions(ann + " and @Ann, not @Anna"), ann + " and " + ann + ", not @Anna");
  // The longer name has to win: "@Ann Lee" must not become the markup of Ann followed by "Lee".
  EXPECT_EQ(withTypedMentions(ann + annLee + "@Ann Lee"), ann + annLee + annLee);
  const std::string another = mentionMarkup("Ann", "u:3");
  EXPECT_EQ(withTypedMentions(ann + another + " @Ann"), ann + another + " @Ann") << "which of them?";
}

}  // namespace app
