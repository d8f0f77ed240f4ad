// What is done to texts of any kind.
#pragma once

#include <string>

namespace app {

/// Without the white space around it.
std::string trimmed(const std::string& text);
/// For comparisons: the same in every country.
std::string lowerCase(const std::string& text);
/// For searches, of what is typed and of what is searched: "amelie" shall find Amélie.
std::string forSearch(const std::string& text);
/// For headings: as the language of the interface writes them.
std::string upperCase(const std::string& text);
/// The beginning of the text that fits into so many bytes, cut between two letters.
std::string shortened(const std::string& text, std::size_t bytes);
/// For a telephone number, an id or a link on the screen: keeps its parts in order among Arabic words, too.
std::string leftToRight(const std::string& text);
/// The same for a number in a text that people copy: with one unseen mark at most, and only where Arabic needs it.
std::string numberToCopy(const std::string& number);
/// The same for telephone numbers and meeting ids in what people write.
std::string numbersInOrder(const std::string& written);
/// "1234 5678 90". What isn't a long number stays as it is.
std::string groupedNumber(const std::string& text);

}  // namespace app
