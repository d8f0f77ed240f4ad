// STOMP 1.2: one frame as text.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace app {

struct StompFrame {
  std::string command;  ///< "MESSAGE"
  std::map<std::string, std::string> headers;
  std::string body;

  /// A header, or an empty text.
  const std::string& header(const std::string& name) const;

  std::string toText() const;
  /// None for a heart-beat, and for what is no frame.
  static std::optional<StompFrame> parse(std::string_view text);
};

}  // namespace app
