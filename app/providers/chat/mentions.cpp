#include "providers/chat/mentions.h"

#include <algorithm>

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

std::optional<Mention> findMention(const std::string& text, std::size_t from) {
  for (std::size_t at = from; (at = text.find("@[", at)) != text.npos; at += 2) {
    const std::size_t middle = text.find(']', at);
    if (middle == text.npos) break;
    const std::string_view rest = std::string_view(text).substr(middle + 1);
    if (!rest.starts_with("(u:") && !rest.starts_with("(g:")) continue;
    const std::size_t end = text.find(')', middle);
    if (end == text.npos) break;
    if (end == middle + 4) continue;  // nobody
    return Mention{.begin = at,
                   .end = end + 1,
                   .shown = "@" + plainName(text.substr(at + 2, middle - at - 2)),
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

}  // namespace app
