// What the text of a message is made of: words, people who are mentioned, and links.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace app {

struct MessagePart {
  enum class Kind { words, mention, link };
  Kind kind = Kind::words;
  std::string text;    ///< as people read it
  std::string chatId;  ///< of the person who is mentioned
  bool operator==(const MessagePart&) const = default;
};
std::vector<MessagePart> messageParts(const std::string& text);

/// The link that the card below the message is about.
std::optional<std::string> firstLink(const std::string& text);

}  // namespace app
