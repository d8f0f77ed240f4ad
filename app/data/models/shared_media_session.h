#pragma once

#include "data/records/record.h"

namespace app {

/// A video that the people in a meeting watch together.
struct SharedMediaSession {
  RECORD(SharedMediaSession);
  FIELD(std::string, provider, "none");  ///< "none", "youtube" or "file"
  FIELD(std::string, sourceId, "");      ///< what is played
  FIELD(std::optional<std::string>, title);
  FIELD(std::string, state, "stopped");  ///< "stopped", "playing" or "paused"
  FIELD(std::int64_t, positionMs, 0);    ///< at the moment `anchorTsMs`
  FIELD(double, rate, 1.0);
  FIELD(std::optional<std::string>, controllerChatId);
  FIELD(std::int64_t, anchorTsMs, 0);  ///< since 1970

  bool isActive() const { return provider != "none" && state != "stopped" && !sourceId.empty(); }
  /// Where the video should be now.
  std::int64_t expectedPositionMs(std::int64_t nowMs) const;

  /// The id of a video, from whatever link to it the user pasted.
  static std::optional<std::string> parseYoutubeId(const std::string& text);
};

}  // namespace app
