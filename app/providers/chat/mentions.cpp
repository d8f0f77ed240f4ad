/*
 * Translates between mentions as messages store them, "@[Ann](u:7)", and as people read and type
 * them, "@Ann". findMention() is the only parser of the stored form; splitAtMentions() repeats it
 * to cut a text into plain and mention pieces, on which the display and withTypedMentions() build.
 * Positions count bytes, while letters are examined with GLib's functions, which expect valid
 * UTF-8.
 */
#include "providers/chat/mentions.h"

#include <glib.h>

#include <algorithm>
#include <map>

#include "core/utils/text.h"
#include "toolkit/name.h"

namespace app {

std::string mentionMarkup(const std::string& name, const std::string& chatId) {
  std::string plain = name;
  std::erase(plain, ']');  // ends the name
  return "@[" + plain + "](" + chatId + ")";
}

std::string mentionsToDisplay(const std::string& text) {
  std::string shown;
  for (const TextPiece& piece : splitAtMentions(text)) shown += piece.text;
  return shown;
}

std::string textInOneLine(const std::string& text) {
  std::string line = numbersInOrder(trimmed(mentionsToDisplay(text)));
  std::ranges::replace(line, '\n', ' ');
  return line;
}

std::optional<Mention> findMention(const std::string& text, std::size_t from) {
  for (std::size_t at = from; (at = text.find("@[", at)) != text.npos; at += 2) {
    const std::size_t middle = text.find(']', at);
    // No later mention can be complete without this bracket either, so the search ends; the same
    // goes for the closing one below.
    if (middle == text.npos) break;
    const std::string_view rest = std::string_view(text).substr(middle + 1);
    // An id needs something after its prefix: "(u:)" is left as ordinary text.
    if ((!rest.starts_with("(u:") && !rest.starts_with("(g:")) || rest.substr(3).starts_with(')')) {
      // The loop adds 2, so the search goes on right behind the bracket.
      at = middle - 1;  // whatever else begins before this bracket ends with it, too
      continue;
    }
    const std::size_t end = text.find(')', middle);
    if (end == text.npos) break;
    // In "Hi @[Ann](u:7)!" `at` is 3, `middle` 8 and `end` 13: the name is the 3 bytes from 5, the
    // id "u:7" the 3 from 10, and .end is 14.
    return Mention{.begin = at,
                   .end = end + 1,
                   .shown = "@" + plainName(std::string_view(text).substr(at + 2, middle - at - 2)),
                   .chatId = text.substr(middle + 2, end - middle - 2)};
  }
  return std::nullopt;
}

std::vector<TextPiece> splitAtMentions(const std::string& text) {
  std::vector<TextPiece> pieces;
  std::size_t done = 0;  // up to here
  while (const auto mention = findMention(text, done)) {
    if (mention->begin > done) pieces.push_back({.text = text.substr(done, mention->begin - done)});
    pieces.push_back({.text = mention->shown, .chatId = mention->chatId});
    done = mention->end;
  }
  if (done < text.size()) pieces.push_back({.text = text.substr(done)});
  return pieces;
}

static bool isSpace(const char* letter) { return g_unichar_isspace(g_utf8_get_char(letter)); }

std::optional<std::string> mentionBefore(const std::string& caret) {
  constexpr int kLongest = 40;
  const std::size_t at = caret.rfind('@');
  if (at == caret.npos) return std::nullopt;
  const char* text = caret.c_str();
  // An "@" inside a word, as in "a@b", begins no mention.
  if (at > 0 && !isSpace(g_utf8_prev_char(text + at))) return std::nullopt;
  const std::string name = caret.substr(at + 1);
  if (g_utf8_strlen(name.c_str(), -1) > kLongest) return std::nullopt;
  for (const char* letter = name.c_str(); *letter; letter = g_utf8_next_char(letter))
    if (isSpace(letter)) return std::nullopt;
  // Empty right after a lone "@", which differs from nullopt: a mention has begun, but has no
  // letters yet.
  return name;
}

static bool endsWord(const std::string& text, std::size_t at) {
  return at == text.size() || !g_unichar_isalnum(g_utf8_get_char(text.c_str() + at));
}

std::string withTypedMentions(const std::string& text) {
  // Only people already mentioned by markup in this same text are recognised: in "@[Ann](u:7) and
  // @Ann" the second becomes markup, too.
  const auto pieces = splitAtMentions(text);
  const auto markupOf = [](const TextPiece& piece) { return mentionMarkup(piece.text.substr(1), piece.chatId); };
  std::map<std::string, std::string> people;  // by "@Ann"; empty if two people have the name
  for (const TextPiece& piece : pieces) {
    if (piece.chatId.empty()) continue;
    std::string& markup = people.emplace(piece.text, markupOf(piece)).first->second;
    // Once emptied it equals no markup, so a third person of that name can't fill it again.
    if (markup != markupOf(piece)) markup.clear();
  }
  std::string result;
  for (const TextPiece& piece : pieces) {
    if (!piece.chatId.empty()) {
      result += markupOf(piece);
      continue;
    }
    for (std::size_t at = 0; at < piece.text.size();) {
      const std::pair<const std::string, std::string>* named = nullptr;
      for (const auto& person : people) {  // "@Ann" comes before "@Ann Lee"
        const std::string& name = person.first;
        // The end of the word is checked so that "@Ann" isn't found in "@Anna".
        if (piece.text.compare(at, name.size(), name) == 0 && endsWord(piece.text, at + name.size())) named = &person;
      }
      // If the longest match is ambiguous, the text stays as typed; a shorter name that also fits
      // isn't used instead.
      const bool isMention = named && !named->second.empty();
      result += isMention ? named->second : piece.text.substr(at, 1);
      at += isMention ? named->first.size() : 1;
    }
  }
  return result;
}

}  // namespace app
