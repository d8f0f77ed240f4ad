// Finds the meeting and its passcode in whatever people paste, click or scan, and writes the link
// that they share. Passcodes travel in links as base64url, never in clear.
#pragma once

#include <optional>
#include <string>

#include "core/utils/uri.h"

namespace app {

struct DeepLinkUtils {
  /// From an id, a link of the client or the web application, a link wrapped in another one, or a text with such a
  /// link in it, as an invitation. The answer may be empty, which callers treat like none.
  static std::optional<std::string> extractMeetingId(const std::string& input);
  /// The passcode in clear.
  static std::optional<std::string> extractMeetingPassword(const std::string& input);

  static std::string encodePasscode(const std::string& passcode);
  static std::optional<std::string> decodePasscode(const std::string& value);

  /// The link to share; it opens the meeting in the client or the browser.
  static std::string buildWebJoinLink(const std::string& meetingId, const std::string& passcode = "");

  /// Whether the address has a scheme of the client's own: "zunaro" and those of its test builds.
  static bool isClientLink(const Uri& uri);
};

}  // namespace app
