/*
 * Walks UTF-8 text one character at a time to find where it can be cut. Each shortening function
 * builds on the one before: startOf picks the place, shortened adds the ellipsis, and inOneLine
 * then replaces the breaks that are left. Positions are byte offsets, while limits count
 * characters and lines.
 */
#include "toolkit/widgets/long_text.h"

namespace ui {
namespace {

struct Character {
  gunichar code;
  std::size_t size;
};

/// Bytes that aren't UTF-8 count one by one.
Character characterAt(std::string_view text, std::size_t at) {
  // The two error results, -1 and -2, are the highest values of the unsigned type, so one
  // comparison catches both. A size of 1 then keeps the callers' loops moving.
  const gunichar code = g_utf8_get_char_validated(&text[at], gssize(text.size() - at));
  return code >= gunichar(-2) ? Character{0xFFFD, 1} : Character{code, std::size_t(g_utf8_skip[guchar(text[at])])};
}

bool breaksLine(gunichar code) {
  return (code >= '\n' && code <= '\r') || code == 0x85 || code == 0x2028 || code == 0x2029;
}

/// Whether the two may be drawn as one: an accent, a conjunct, the colour of a hand, a flag.
bool belongTogether(gunichar before, gunichar code) {
  constexpr int kVirama = 9;
  return g_unichar_ismark(code) || g_unichar_iszerowidth(code) || before == 0x200D ||
         g_unichar_combining_class(before) == kVirama || (code >= 0x1F3FB && code <= 0x1F3FF) ||
         (before >= 0x1F1E6 && before <= 0x1F1FF);
}

}  // namespace

std::string_view startOf(std::string_view text, TextLimit limit) {
  std::size_t at = 0, line = 0, word = 0, letter = 0;  // where the latest of each begins
  gunichar before = 0;
  for (int characters = 0, lines = 0; at < text.size() && characters < limit.characters && lines < limit.lines;) {
    const auto [code, size] = characterAt(text, at);
    if (!belongTogether(before, code)) letter = at;
    at += size, ++characters, before = code;
    if (code == ' ') word = at;
    // Of "\r\n" only the "\n" counts, so that the pair is one line break.
    if (breaksLine(code) && !text.substr(at - 1).starts_with("\r\n")) line = at, ++lines;
  }
  if (at == text.size()) return text;
  // After 1500 bytes the bound is 1125: a line that begins at 1200 is taken, one at 1000 isn't.
  // The latest letter is dropped, as what follows may belong to it.
  for (const std::size_t end : {line, word, letter})
    if (end > at / 4 * 3) return text.substr(0, end);
  return text.substr(0, at);
}

std::string shortened(std::string_view text, TextLimit limit) {
  const std::string_view start = startOf(text, limit);
  if (start.size() == text.size()) return std::string(text);
  // If nothing but blanks is left, npos + 1 is 0 and only "…" remains.
  return std::string(start.substr(0, start.find_last_not_of(" \r\n") + 1)) + "…";
}

std::string inOneLine(std::string_view text, TextLimit limit) {
  const std::string start = shortened(text, limit);
  std::string line;
  for (std::size_t at = 0; at < start.size();) {
    const auto [code, size] = characterAt(start, at);
    breaksLine(code) || code == '\t' ? line.append(" ") : line.append(start, at, size);
    at += size;
  }
  return line;
}

std::vector<TextRange> bitsOfLongWords(std::string_view text) {
  constexpr int kBit = 24;  // characters
  std::vector<std::size_t> cuts;
  gunichar before = ' ';
  int length = 0;
  for (std::size_t at = 0; at < text.size(); ++length) {
    const auto [code, size] = characterAt(text, at);
    if (before == ' ' && g_unichar_isalnum(code)) length = 0;
    // A character that belongs to the one before delays the cut, but not beyond 48.
    if (length >= (belongTogether(before, code) ? 2 * kBit : kBit)) cuts.push_back(at), length = 0;
    at += size, before = code;
  }
  cuts.push_back(text.size());
  std::vector<TextRange> bits;  // only every other one: Pango would join neighbours that are alike
  // A word of 60 ASCII letters has cuts at 24, 48 and 60, which gives the single range 24 to 48.
  for (std::size_t i = 1; i < cuts.size(); i += 2) bits.push_back({cuts[i - 1], cuts[i]});
  return bits;
}

}  // namespace ui
