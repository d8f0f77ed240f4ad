/*
 * Splits a message into words, mentions and links, in the order of the text. messageParts goes
 * from left to right and at each step takes whichever comes first, the next mention or the next
 * link, after the words before it. firstLink searches the same parts, so both agree on where a
 * link ends.
 */
#include "providers/chat/message_text.h"

#include <glib.h>

#include <algorithm>

#include "core/utils/digits.h"
#include "providers/chat/mentions.h"

namespace app {
namespace {

struct Range {
  std::size_t begin, end;
};

/// White space, quotes, the punctuation of Arabic and other languages, and unseen marks.
bool endsLink(gunichar letter) {
  return isUnseenMark(letter) || g_unichar_isspace(letter) || g_unichar_iscntrl(letter) ||
         g_utf8_strchr("<>\"“”„«»،؛؟।。，…", -1, letter);
}

/// Without the punctuation of the sentence around it. A bracket belongs to the link if it was opened there.
std::size_t withoutPunctuation(std::string_view link) {
  // Closing brackets are dropped only while they outnumber the opening ones. For "x_(y)" the
  // balance is 0 and the bracket stays; for "x_(y))" it is -1, so one goes, the balance becomes 0
  // and the other stays.
  auto open = std::ranges::count(link, '(') - std::ranges::count(link, ')');
  while (!link.empty() && std::string_view(".,;:!?'*)").contains(link.back())) {
    if (link.back() == ')' && open++ >= 0) break;
    link.remove_suffix(1);
  }
  return link.size();
}

/// The first link that begins between `from` and `until`. It may end anywhere.
std::optional<Range> findLink(const std::string& text, std::size_t from, std::size_t until) {
  for (std::size_t at = from; (at = std::string_view(text).substr(0, until).find("://", at)) != text.npos; at += 3) {
    for (const std::size_t length : {5, 4}) {
      // First all of "https" is compared, then only its first four letters. The distance check
      // keeps a link from reaching back before `from`, into a part already taken.
      if (at < from + length || g_ascii_strncasecmp(&text[at - length], "https", length) != 0) continue;
      std::size_t end = at + 3;
      while (end < text.size() && !endsLink(g_utf8_get_char(&text[end])))
        end = std::size_t(g_utf8_next_char(&text[end]) - text.data());
      end = at + 3 + withoutPunctuation(std::string_view(text).substr(at + 3, end - at - 3));
      if (end > at + 3) return Range{at - length, end};
    }
  }
  return std::nullopt;
}

}  // namespace

std::vector<MessagePart> messageParts(const std::string& text) {
  using enum MessagePart::Kind;
  std::vector<MessagePart> parts;
  auto nextMention = findMention(text, 0);
  for (std::size_t at = 0; at < text.size();) {
    // The mention is kept from round to round until `at` has passed its beginning, because it was
    // taken or a link ran over it.
    if (nextMention && nextMention->begin < at) nextMention = findMention(text, at);
    const std::size_t until = nextMention ? nextMention->begin : text.size();
    const auto nextLink = findLink(text, at, until);
    const std::size_t end = nextLink ? nextLink->begin : until;
    if (end > at) parts.push_back({.text = text.substr(at, end - at)});
    if (nextLink) {
      parts.push_back({.kind = link, .text = text.substr(end, nextLink->end - end)});
    } else if (nextMention) {
      parts.push_back({mention, nextMention->shown, nextMention->chatId});
    }
    at = nextLink ? nextLink->end : nextMention ? nextMention->end : end;
  }
  return parts;
}

std::optional<std::string> firstLink(const std::string& text) {
  const auto parts = messageParts(text);
  const auto link = std::ranges::find(parts, MessagePart::Kind::link, &MessagePart::kind);
  return link == parts.end() ? std::nullopt : std::optional(link->text);
}

}  // namespace app
