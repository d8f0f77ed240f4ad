// The site where the videos come from that people watch together.
#pragma once

#include <chrono>

#include "toolkit/async/task.h"

namespace app {

enum class YoutubeEmbedStatus { embeddable, unavailable, blocked, unknown };
/// Whether other programs may show the video. Answers within some seconds.
Task<YoutubeEmbedStatus> checkYoutubeEmbeddable(std::string videoId);

/// For the browser: the video's own page, starting at `from`.
std::string youtubeWatchAddress(const std::string& videoId, std::chrono::seconds from = {});
std::string youtubePictureAddress(const std::string& videoId);

}  // namespace app
