/*
 * Takes addresses apart with GLib and encodes single pieces for new ones. Uri::parse splits the
 * text while it is still encoded and decodes the pieces only afterwards; segments and query are
 * made from the encoded path and query that it also keeps. Strings that GLib allocates go through
 * take or a Chars, which free them.
 */
#include "core/utils/uri.h"

#include <glib.h>

#include <algorithm>
#include <memory>
#include <sstream>

namespace app {

namespace {

using Chars = std::unique_ptr<char, decltype(&g_free)>;

std::string take(char* text) {
  // Owns the text from here on, so the caller must not free it. Null gives an empty text.
  const Chars owned(text, g_free);
  return text ? text : "";
}

/// Decodes what can be decoded; a text with a stray "%", or with bytes that are no letters, stays as it is.
std::string decoded(const std::string& text) {
  const Chars plain(g_uri_unescape_string(text.c_str(), nullptr), g_free);
  return plain && g_utf8_validate(plain.get(), -1, nullptr) ? plain.get() : text;
}

std::map<std::string, std::string> parseQuery(const std::string& raw) {
  std::map<std::string, std::string> result;
  std::istringstream pairs(raw);
  for (std::string pair; std::getline(pairs, pair, '&');) {
    // This comes before the decoding, so that "%2B" still gives a real plus.
    std::ranges::replace(pair, '+', ' ');
    const auto equals = std::min(pair.find('='), pair.size());
    if (equals == 0) continue;
    // Of a key that comes twice, the last value counts: "a=1&a=2" gives "2". A key without "=" has
    // an empty value.
    result[decoded(pair.substr(0, equals))] = equals < pair.size() ? decoded(pair.substr(equals + 1)) : "";
  }
  return result;
}

}  // namespace

std::optional<Uri> Uri::parse(const std::string& text) {
  char *scheme = nullptr, *host = nullptr, *path = nullptr, *query = nullptr, *fragment = nullptr;
  // Were it decoded before the split, an encoded slash would part a segment. This way "a%2Fb/c"
  // has the segments "a/b" and "c".
  const auto flags = GUriFlags(G_URI_FLAGS_PARSE_RELAXED | G_URI_FLAGS_ENCODED);
  if (!g_uri_split(text.c_str(), flags, &scheme, nullptr, &host, nullptr, &path, &query, &fragment, nullptr)) {
    return std::nullopt;
  }
  Uri uri;
  uri.scheme = take(scheme ? g_ascii_strdown(scheme, -1) : nullptr);
  // g_ascii_strdown made a copy, and take has freed only that.
  g_free(scheme);
  uri.host = decoded(take(host));
  uri.path = take(path);
  uri.rawQuery = take(query);
  uri.fragment = decoded(take(fragment));
  std::istringstream pieces(uri.path);
  for (std::string piece; std::getline(pieces, piece, '/');) {
    if (!piece.empty()) uri.segments.push_back(decoded(piece));
  }
  uri.query = parseQuery(uri.rawQuery);
  return uri;
}

std::string Uri::queryValue(const std::string& key) const {
  const auto found = query.find(key);
  return found == query.end() ? "" : found->second;
}

std::optional<std::string> Uri::segmentAfter(const std::string& name) const {
  const auto found = std::ranges::find(segments, name);
  // The name may be the last segment, with nothing after it.
  if (found == segments.end() || found + 1 == segments.end()) return std::nullopt;
  return found[1];
}

std::string encodeUriComponent(const std::string& text) {
  // "a/b é" becomes "a%2Fb%20é": TRUE leaves letters beyond ASCII as they are. A plus is encoded,
  // so parseQuery won't take it for a space.
  return take(g_uri_escape_string(text.c_str(), nullptr, TRUE));
}

}  // namespace app
