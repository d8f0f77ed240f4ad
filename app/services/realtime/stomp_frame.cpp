/*
 * Writes a STOMP frame as text and reads it back: a command, header lines, an empty line, and a
 * body that ends with a NUL. Both directions escape headers by the same table, except in the two
 * frames that open a connection. parse() takes line after line off the front of its view and gives
 * nothing if a part is missing.
 */
#include "services/realtime/stomp_frame.h"

#include <array>

namespace app {
namespace {

// Each plain character with the letter that stands for it after a backslash: "a:b" becomes "a\cb".
constexpr std::array<std::pair<char, char>, 4> kEscapes = {{{'\\', '\\'}, {'\r', 'r'}, {'\n', 'n'}, {':', 'c'}}};

std::string escaped(std::string_view text) {
  std::string result;
  for (const char c : text) {
    char code = 0;
    for (const auto& [plain, escape] : kEscapes) code = c == plain ? escape : code;
    if (code) result += '\\';
    result += code ? code : c;
  }
  return result;
}

std::string unescaped(std::string_view text) {
  std::string result;
  for (std::size_t i = 0; i < text.size(); ++i) {
    char c = text[i];
    // A single pass from left to right keeps an escaped backslash before an "n" from being read as
    // a line feed. A backslash at the very end stays.
    if (c == '\\' && i + 1 < text.size()) {
      ++i;
      for (const auto& [plain, escape] : kEscapes) c = text[i] == escape ? plain : c;
    }
    result += c;
  }
  return result;
}

/// These two stay as they are, for the sake of the first version.
bool isPlain(std::string_view command) { return command == "CONNECT" || command == "CONNECTED"; }

/// The text up to the next line feed, which goes with it.
std::optional<std::string_view> takeLine(std::string_view& rest) {
  const auto end = rest.find('\n');
  if (end == rest.npos) return std::nullopt;
  auto line = rest.substr(0, end);
  rest.remove_prefix(end + 1);
  if (line.ends_with('\r')) line.remove_suffix(1);
  return line;
}

}  // namespace

const std::string& StompFrame::header(const std::string& name) const {
  // The result is a reference, so the empty text has to outlive the call.
  static const std::string none;
  const auto found = headers.find(name);
  return found == headers.end() ? none : found->second;
}

std::string StompFrame::toText() const {
  std::string text = command + "\n";
  for (const auto& [name, value] : headers) {
    text += isPlain(command) ? name + ":" + value : escaped(name) + ":" + escaped(value);
    text += '\n';
  }
  // No length is sent, so the NUL alone marks the end, and a body must not contain one.
  return text + "\n" + body + '\0';
}

std::optional<StompFrame> StompFrame::parse(std::string_view text) {
  // Line breaks may precede a frame. If there is nothing else, the text becomes empty and no
  // command is found, which is how a heart-beat gives none.
  text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
  const auto command = takeLine(text);
  if (!command) return std::nullopt;
  StompFrame frame{.command = std::string(*command)};
  while (true) {
    const auto line = takeLine(text);
    if (!line) return std::nullopt;
    if (line->empty()) break;
    // Only the first colon divides: "a:b:c" in a CONNECTED frame gives "a" the value "b:c".
    const auto colon = line->find(':');
    if (colon == line->npos) return std::nullopt;
    const auto name = line->substr(0, colon), value = line->substr(colon + 1);
    if (isPlain(frame.command))
      frame.headers.emplace(name, value);
    else
      frame.headers.emplace(unescaped(name), unescaped(value));  // of several, the first counts
  }
  const auto end = text.find('\0');
  if (end == text.npos) return std::nullopt;
  frame.body = text.substr(0, end);
  return frame;
}

}  // namespace app
