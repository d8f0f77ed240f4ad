/*
 * Checks how chat messages become lines of a plain-text transcript and how the transcript's file
 * is named. Each message goes through chatTranscript on its own, and lineOf cuts off the heading
 * so that what remains can be compared whole.
 */
#include "providers/chat/chat_transcript.h"

#include <gtest/gtest.h>

#include "providers/chat/chat_history_provider.h"

namespace app {
namespace {

std::string lineOf(ChatMessageModel message) {
  const std::string text = chatTranscript({std::make_shared<const ChatMessageModel>(std::move(message))}, Time());
  // The heading ends with a row of "=", so the message begins two characters after the start of
  // that match.
  const auto heading = text.find("=\n");
  return text.substr(heading + 2);
}

TEST(ChatTranscript, HasALineForEachMessage) {
  const ChatMessageModel hello{.senderName = "Ann", .content = "Hi @[Bo](u:2)"};
  // A message without a time keeps its brackets, empty, and a mention shrinks to @ and the name.
  EXPECT_EQ(lineOf(hello), "[] Ann: Hi @Bo\n");
  ChatMessageModel answer = hello;
  answer.replyTo = ChatReplyPreview{};
  answer.editedAt = Time();
  EXPECT_EQ(lineOf(answer), "    ↳ [] Ann: Hi @Bo (edited)\n");
  // Deleted outweighs the rest: the text and the "(edited)" mark both go, while the reply arrow
  // stays.
  answer.deleted = true;
  EXPECT_EQ(lineOf(answer), "    ↳ [] Ann: (This message was deleted)\n");
  EXPECT_EQ(lineOf({.senderName = "Ann", .content = " ", .attachments = {{}}}), "[] Ann: [Attachment]\n");
  EXPECT_EQ(lineOf({.content = "Ann joined", .messageType = "SYSTEM"}), "— Ann joined —\n");
}

TEST(ChatTranscript, IsAFileWithAPlainName) {
  // Characters are replaced one by one, not byte by byte: "€" takes three bytes in UTF-8 but gives
  // one underscore.
  EXPECT_EQ(transcriptName({"m"}, "€€"), "__-chat.txt");
  // A blank name falls back to the id, or to the number where one is given, and that number also
  // drops the "-chat" ending.
  EXPECT_EQ(transcriptName({"m"}, " "), "chat-m-chat.txt");
  EXPECT_EQ(transcriptName({"m", 7}, "Retro: part 2"), "Retro_ part 2.txt");
  EXPECT_EQ(transcriptName({"m", 7}, ""), "chat-session-7.txt");
}

}  // namespace
}  // namespace app
