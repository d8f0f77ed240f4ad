// Who is mentioned in a message. In its text it says "@[Ann Lee](u:3)", and people read "@Ann Lee".
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace app {

/// A mention as messages and drafts hold it, whatever the name has in it.
std::string mentionMarkup(const std::string& name, const std::string& chatId);

/// As people read it: for copies.
std::string mentionsToDisplay(const std::string& text);
/// The same in one line: for previews and notifications.
std::string textInOneLine(const std::string& text);

/// A mention in a text, from `begin` to before `end`.
struct Mention {
  std::size_t begin, end;
  std::string shown, chatId;  ///< "@Ann Lee", "u:3"
};
/// The first mention from there on.
std::optional<Mention> findMention(const std::string& text, std::size_t from);

/// A piece of a text: plain words, or one mention ("@Ann Lee") with its chat id.
struct TextPiece {
  std::string text, chatId;
  bool operator==(const TextPiece&) const = default;
};
/// For showing mentions in another way than the words around them.
std::vector<TextPiece> splitAtMentions(const std::string& text);

/// The name that is being typed before the caret, without its "@": empty right after the "@", and none if no name is
/// being typed.
std::optional<std::string> mentionBefore(const std::string& caret);

/// Somebody who is mentioned in the text may be named in it again without being chosen: "@Ann" as a whole word.
std::string withTypedMentions(const std::string& text);

}  // namespace app
