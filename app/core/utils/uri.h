// Addresses as users and programs hand them over: links, locations inside the client, pasted text.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace app {

/// The pieces of an address, percent-decoded; what the address lacks is empty.
struct Uri {
  std::string scheme;    ///< in lower case
  std::string host;      ///< as written
  std::string path;      ///< as written, still encoded
  std::string rawQuery;  ///< as written, still encoded
  std::string fragment;
  std::vector<std::string> segments;         ///< of the path, without empty ones
  std::map<std::string, std::string> query;  ///< "+" stands for a space

  /// None when the text breaks the syntax of addresses. Lenient about spaces and stray "%".
  static std::optional<Uri> parse(const std::string& text);

  bool isWeb() const { return scheme == "https" || scheme == "http"; }
  /// The query value of a key, or an empty text.
  std::string queryValue(const std::string& key) const;
  /// The segment that follows the first one called `name`.
  std::optional<std::string> segmentAfter(const std::string& name) const;
};

/// Encodes a text for use as one path segment or one query value.
std::string encodeUriComponent(const std::string& text);

}  // namespace app
