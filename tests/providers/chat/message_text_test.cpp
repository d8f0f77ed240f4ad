/*
 * Checks how message text is split into plain parts, links and mentions, and which link counts as
 * the first. The helper joins the parts again with visible marks around them, so one string
 * comparison covers the kind, the limits and the order of the parts. Text that belongs to no link
 * or mention must come back unchanged.
 */
#include "providers/chat/message_text.h"

#include <gtest/gtest.h>

using namespace app;

namespace {

/// Links in <>, who is mentioned in {}.
std::string shown(const std::string& text) {
  std::string all;
  for (const MessagePart& part : messageParts(text)) {
    const bool isLink = part.kind == MessagePart::Kind::link, isMention = part.kind == MessagePart::Kind::mention;
    // A mention shows its id before its text: "@[Ann Lee](u:3)" becomes "{u:3 @Ann Lee}".
    all += (isLink      ? "<"
            : isMention ? "{" + part.chatId + " "
                        : "") +
           part.text +
           (isLink      ? ">"
            : isMention ? "}"
                        : "");
  }
  return all;
}

TEST(MessageText, FindsLinksAndPeopleAndLeavesTheSentenceAlone) {
  const std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"Just words, 3 < 4", "Just words, 3 < 4"},
      {"See https://a.example/b?c=d&e#f.", "See <https://a.example/b?c=d&e#f>."},
      {"HTTP://A.EXAMPLE, or (https://b.example/c).", "<HTTP://A.EXAMPLE>, or (<https://b.example/c>)."},
      {"https://a.example/wiki/Lake_(film)!", "<https://a.example/wiki/Lake_(film)>!"},
      {"\"https://a.example\"https://b.example", "\"<https://a.example>\"<https://b.example>"},
      {"ftp://a.example http:// https://... ://", "ftp://a.example http:// https://... ://"},
      {"انظر https://a.example/ملف، شكرا", "انظر <https://a.example/ملف>، شكرا"},
      {"https://a.example/\u202Emoc", "<https://a.example/>\u202Emoc"},
      {"انظر https://a.example/b\u200F شكرا", "انظر <https://a.example/b>\u200F شكرا"},
      {"Hi @[Ann Lee](u:3) @[x](y:1)", "Hi {u:3 @Ann Lee} @[x](y:1)"},
      {"@[http://a.example](u:3) http://b.example/@[Ann](u:4)",
       "{u:3 @http://a.example} <http://b.example/@[Ann](u:4)>"},
      {"@[Ann](u:3)@[Ben](g:4)https://a.example", "{u:3 @Ann}{g:4 @Ben}<https://a.example>"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(shown(text), expected);
  EXPECT_EQ(firstLink("a http://b.example, http://c.example"), "http://b.example");
  // No link is nullopt and not an empty string.
  EXPECT_EQ(firstLink("nothing"), std::nullopt);
}

}  // namespace
