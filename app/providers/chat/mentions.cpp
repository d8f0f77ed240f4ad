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

std::vector<TextPiece> splitAtMentions(const std::string& text) {
  std::vector<TextPiece> pieces;
  std::size_t done = 0;  // up to here
  for (std::size_t at = 0; (at = text.find("@[", at)) != text.npos;) {
    const std::size_t middle = text.find(']', at);
    if (middle == text.npos) break;
    const std::string_view rest = std::string_view(text).substr(middle + 1);
    const std::size_t end = text.find(')', middle);
    if (end == text.npos || !(rest.starts_with("(u:") || rest.starts_with("(g:")) || end == middle + 4) {
      at += 2;
      continue;
    }
    if (at > done) pieces.push_back({.text = text.substr(done, at - done)});
    pieces.push_back({.text = "@" + plainName(text.substr(at + 2, middle - at - 2)),
                      .chatId = text.substr(middle + 2, end - middle - 2)});
    at = done = end + 1;
  }
  if (done < text.size()) pieces.push_back({.text = text.substr(done)});
  return pieces;
}

}  // namespace app
