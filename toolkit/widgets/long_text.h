// Limits for texts that somebody else wrote. The time to lay out a text grows with the square of its length, and the
// window is frozen meanwhile: so no more than a page is laid out at once. Texts, paragraphs and tooltips see to that
// themselves.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "toolkit/widgets/element.h"

namespace ui {

/// How much is laid out at once.
struct TextLimit {
  int characters, lines;
};
constexpr TextLimit kTextPage{1500, 100}, kTextLine{400, 400};

/// The start of the text that is within the limit: up to the end of a line or a word, if one is near.
std::string_view startOf(std::string_view text, TextLimit limit);
/// The same, with "…" for what is left out.
std::string shortened(std::string_view text, TextLimit limit = kTextPage);
/// Shortened, with blanks for its line breaks and tabs.
std::string inOneLine(std::string_view text, TextLimit limit = kTextLine);

/// Shortens a paragraph to a preview of at most `most` lines, which ends with an ellipsis.
El inLines(int most, El paragraph);

/// From one byte to another.
struct TextRange {
  std::size_t begin, end;
};
/// Cuts long words into ranges. Pango shapes the whole rest of a word anew for each place where it might break it. If
/// each range has an attribute of its own, even one that changes nothing, Pango takes the word range by range.
std::vector<TextRange> bitsOfLongWords(std::string_view text);

}  // namespace ui
