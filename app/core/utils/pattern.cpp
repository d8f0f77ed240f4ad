/*
 * Holds one compiled GRegex for the life of the object and searches texts by their length in
 * bytes.
 */
#include "core/utils/pattern.h"

#include <memory>

namespace app {

Pattern::Pattern(const char* pattern, Case letters)
    : regex_(g_regex_new(
          pattern,
          GRegexCompileFlags(G_REGEX_RAW | G_REGEX_OPTIMIZE | (letters == Case::ignored ? G_REGEX_CASELESS : 0)),
          GRegexMatchFlags(0), nullptr)) {
  // A malformed pattern gives null and stops the program here, not at some later search.
  g_assert(regex_);
}

Pattern::~Pattern() { g_regex_unref(regex_); }

std::optional<std::string> Pattern::find(const std::string& text, int group) const {
  GMatchInfo* match = nullptr;
  const bool found =
      g_regex_match_full(regex_, text.data(), gssize(text.size()), 0, GRegexMatchFlags(0), &match, nullptr);
  // GLib makes the match info even when nothing is found, so it needs its owner before the early
  // return.
  const std::unique_ptr<GMatchInfo, decltype(&g_match_info_free)> owner(match, g_match_info_free);
  if (!found) return std::nullopt;
  const std::unique_ptr<char, decltype(&g_free)> part(g_match_info_fetch(match, group), g_free);
  return part.get();
}

std::string Pattern::replace(const std::string& text, const char* replacement) const {
  const std::unique_ptr<char, decltype(&g_free)> result(
      g_regex_replace(regex_, text.data(), gssize(text.size()), 0, replacement, GRegexMatchFlags(0), nullptr), g_free);
  // Null means that the search itself failed; a text without a match comes back unchanged.
  return result ? result.get() : "";
}

}  // namespace app
