/*
 * Works out where a jointly watched video should be at a given moment, and finds the video id in
 * what a user pasted. The position is derived from the state, the anchor and the rate, so the
 * record can stay as it is while the video plays. A pasted text is tried as a bare id first, and
 * as a link only if that fails.
 */
#include "data/models/shared_media_session.h"

#include <glib.h>

#include <algorithm>
#include <cmath>

#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(SharedMediaSession)

std::int64_t SharedMediaSession::expectedPositionMs(std::int64_t nowMs) const {
  if (state != "playing") return positionMs;
  // Subtracted as doubles, because extreme values could overflow a signed integer. With position
  // 10000, an anchor 4000 ms ago and rate 1.5, the result is 16000.
  const double elapsed = static_cast<double>(nowMs) - static_cast<double>(anchorTsMs);
  return std::llround(std::clamp(positionMs + elapsed * rate, 0.0, 1e15));  // damaged numbers stay in range
}

std::optional<std::string> SharedMediaSession::parseYoutubeId(const std::string& text) {
  const auto idFrom = [](const std::string& part) -> std::optional<std::string> {
    const auto fits = [](char c) { return g_ascii_isalnum(c) || c == '_' || c == '-'; };
    return part.size() == 11 && std::ranges::all_of(part, fits) ? std::optional(part) : std::nullopt;
  };
  const auto pasted = trimmed(text);
  if (const auto id = idFrom(pasted)) return id;
  // A link pasted without its scheme, such as youtu.be/…, gets one here.
  const auto uri = Uri::parse(pasted.contains("://") ? pasted : "https://" + pasted);
  if (!uri) return std::nullopt;

  std::string host = uri->host;
  std::ranges::transform(host, host.begin(), g_ascii_tolower);
  const auto& segments = uri->segments;
  if (host.contains("youtu.be")) return segments.empty() ? std::nullopt : idFrom(segments.front());
  if (!host.contains("youtube.com") && !host.contains("youtube-nocookie.com")) return std::nullopt;
  if (const auto id = idFrom(uri->queryValue("v"))) return id;
  for (std::size_t i = 0; i + 1 < segments.size(); ++i) {
    if (segments[i] != "embed" && segments[i] != "shorts" && segments[i] != "v") continue;
    if (const auto id = idFrom(segments[i + 1])) return id;
  }
  return std::nullopt;
}

}  // namespace app
