/*
 * Gets a meeting's id and passcode out of what somebody opened or pasted: a bare id, a link, a
 * link within a link, or a whole invitation. The public extractors let `linkIn` pick the link from
 * the text, then call the recursive functions of the same name, which follow nested links to a
 * limited depth. Passcodes stand in links as URL-safe base64 without padding, written by
 * `encodePasscode` and read by `decodePasscode`.
 */
#include "core/utils/deep_link_utils.h"

#include <glib.h>

#include <algorithm>
#include <sstream>
#include <string_view>

#include "config/env_config.h"
#include "core/utils/digits.h"
#include "core/utils/pattern.h"
#include "core/utils/text.h"

namespace app {

namespace {

constexpr int kMaxDepth = 3;  // a link in a link in a link …

/// The first non-blank value under the keys that carry a link or a meeting id.
std::optional<std::string> extractFromKnownQueryKeys(const Uri& uri) {
  // The order decides if several are present: a nested link goes before a bare id.
  for (const char* key : {"url", "u", "target", "link", "redirect", "redirect_url", "deep_link", "deeplink",
                          "meetingId", "meeting_id", "token", "id", "meeting"}) {
    const std::string value = uri.queryValue(key);
    if (!trimmed(value).empty()) return value;
  }
  return std::nullopt;
}

/// As it would be typed in English: Arabic and other languages have punctuation of their own.
std::string plain(const std::string& text) {
  static const Pattern punctuation("،|؛|؟|۔|।|。|，|“|”|„|«|»|…");
  return punctuation.replace(plainDigits(text), " ");
}

/// Takes off what clings to an id that was copied out of a sentence.
std::string sanitizeMeetingId(std::string text) {
  // Blanks inside go too, so "123 456 789." becomes "123456789".
  text = plain(text);
  std::erase_if(text, [](unsigned char c) { return std::isspace(c) != 0; });
  constexpr std::string_view edges = "!\"',.;<>?`";
  const auto first = text.find_first_not_of(edges);
  if (first == std::string::npos) return "";
  return text.substr(first, text.find_last_not_of(edges) - first + 1);
}

std::optional<std::string> extractMeetingId(const std::string& input, int depth) {
  const std::string text = trimmed(input);
  if (text.empty()) return std::nullopt;
  // Past the depth limit the text is not parsed but taken as the id, which ends the recursion.
  const auto uri = depth <= kMaxDepth ? Uri::parse(text) : std::nullopt;
  if (!uri) return sanitizeMeetingId(text);

  const auto joined = uri->segmentAfter("join");
  if (uri->scheme.empty()) return sanitizeMeetingId(joined.value_or(text));
  if (DeepLinkUtils::isClientLink(*uri)) {
    if (!uri->segments.empty()) return sanitizeMeetingId(uri->segments.back());
    if (!uri->host.empty() && uri->host != "join") return sanitizeMeetingId(uri->host);
  } else if (!uri->isWeb()) {
    return std::nullopt;
  } else if (joined) {
    return sanitizeMeetingId(*joined);
  }
  if (const auto nested = extractFromKnownQueryKeys(*uri)) return extractMeetingId(*nested, depth + 1);
  // For web addresses that keep their route behind the "#", as in "#/join/123".
  if (uri->isWeb() && uri->fragment.contains("join")) return extractMeetingId(uri->fragment, depth + 1);
  return std::nullopt;
}

std::optional<std::string> extractMeetingPassword(const std::string& input, int depth) {
  const std::string text = trimmed(input);
  if (text.empty() || depth > kMaxDepth) return std::nullopt;
  const auto uri = Uri::parse(text);
  if (!uri) return std::nullopt;
  for (const char* key : {"pwd", "password", "p"}) {
    const std::string value = uri->queryValue(key);
    // The first key with a value settles it: if that cannot be decoded, this link yields no
    // passcode and its nested link is not searched.
    if (!trimmed(value).empty()) return DeepLinkUtils::decodePasscode(value);
  }
  if (const auto nested = extractFromKnownQueryKeys(*uri)) {
    if (auto passcode = extractMeetingPassword(*nested, depth + 1)) return passcode;
  }
  // An empty fragment ends the search, as blank text gives none.
  return extractMeetingPassword(uri->fragment, depth + 1);
}

/// The link to a meeting among the words of an invitation, without what clings to it; if there is none, the whole text.
std::string linkIn(const std::string& copied) {
  const std::string text = plain(copied);
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    word.erase(0, word.find_first_not_of("<([{\"'"));
    // If nothing is left of the word, npos + 1 wraps to 0 and the erase still fits.
    word.erase(word.find_last_not_of(">)]}\"'.,;:!?") + 1);
    const auto uri = Uri::parse(word);
    const bool mayJoin = uri && (DeepLinkUtils::isClientLink(*uri) || (uri->isWeb() && word.contains("join")));
    // Only a link that yields an id counts, so an address that merely mentions "join" does not
    // hide the real one after it.
    if (mayJoin && !extractMeetingId(word, 0).value_or("").empty()) return word;
  }
  return text;
}

}  // namespace

std::optional<std::string> DeepLinkUtils::extractMeetingId(const std::string& input) {
  return app::extractMeetingId(linkIn(input), 0);
}

std::optional<std::string> DeepLinkUtils::extractMeetingPassword(const std::string& input) {
  return app::extractMeetingPassword(linkIn(input), 0);
}

std::string DeepLinkUtils::encodePasscode(const std::string& passcode) {
  char* encoded = g_base64_encode(reinterpret_cast<const guchar*>(passcode.data()), passcode.size());
  std::string result(encoded);
  g_free(encoded);
  // In a query, "+" can be read as a blank, and "/" and "=" have meanings of their own.
  std::ranges::replace(result, '+', '-');
  std::ranges::replace(result, '/', '_');
  std::erase(result, '=');
  return result;
}

std::optional<std::string> DeepLinkUtils::decodePasscode(const std::string& value) {
  std::string text = trimmed(plainDigits(value));
  std::ranges::replace(text, '-', '+');
  std::ranges::replace(text, '_', '/');
  text.erase(text.find_last_not_of('=') + 1);
  // GLib skips what is not base64, so look first.
  const bool clean =
      std::ranges::all_of(text, [](unsigned char c) { return g_ascii_isalnum(c) || c == '+' || c == '/'; });
  // Four characters carry three bytes. One left over holds just 6 bits, less than a byte, so such
  // a length cannot be right.
  if (text.empty() || !clean || text.size() % 4 == 1) return std::nullopt;
  // Restores the padding: 6 characters get two signs, 7 get one, and 8 get none thanks to the
  // outer remainder.
  text.append((4 - text.size() % 4) % 4, '=');
  gsize size = 0;
  guchar* bytes = g_base64_decode(text.c_str(), &size);
  std::string passcode(reinterpret_cast<char*>(bytes), size);
  g_free(bytes);
  // Any word of letters and digits may pass as base64, yet decode to bytes that are no text.
  if (!g_utf8_validate(passcode.data(), gssize(size), nullptr)) return std::nullopt;
  return passcode;
}

std::string DeepLinkUtils::buildWebJoinLink(const std::string& meetingId, const std::string& passcode) {
  return EnvConfig::current().webAppBaseUrl + "/join/" + meetingId +
         (passcode.empty() ? "" : "?pwd=" + encodePasscode(passcode));
}

bool DeepLinkUtils::isClientLink(const Uri& uri) {
  return uri.scheme == "zunaro" || uri.scheme == "zunaro-dev" || uri.scheme == "zunaro-qa";
}

}  // namespace app
