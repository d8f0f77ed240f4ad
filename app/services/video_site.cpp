/*
 * Builds the addresses of a video's page and preview picture, and asks the video site whether the
 * video may be embedded. The question contains the page's address, so both rest on the same
 * configured site.
 */
#include "services/video_site.h"

#include "core/network/http_client.h"

using namespace std::chrono_literals;

namespace app {

static const std::string& site() { return EnvConfig::current().videoSiteUrl; }

Task<YoutubeEmbedStatus> checkYoutubeEmbeddable(std::string videoId) {
  HttpClient http({.baseUrl = site(), .silence = 3s, .whole = 6s});
  const auto reply =
      co_await http.send({.path = "/oembed", .query = {{"url", youtubeWatchAddress(videoId)}, {"format", "json"}}});
  // Any successful reply counts as 200. Errors outside the four below, such as a 500, say nothing
  // about the video and become `unknown`.
  const int status = reply ? 200 : reply.error().status;
  co_return status == 200          ? YoutubeEmbedStatus::embeddable
  : status == 400 || status == 404 ? YoutubeEmbedStatus::unavailable
  : status == 401 || status == 403 ? YoutubeEmbedStatus::blocked
                                   : YoutubeEmbedStatus::unknown;
}

std::string youtubeWatchAddress(const std::string& videoId, std::chrono::seconds from) {
  const std::string address = site() + "/watch?v=" + videoId;
  // 90 seconds add "&t=90s"; zero or less adds nothing.
  return from > 0s ? address + "&t=" + std::to_string(from.count()) + "s" : address;
}

std::string youtubePictureAddress(const std::string& videoId) {
  return EnvConfig::current().videoPictureUrl + "/vi/" + videoId + "/hqdefault.jpg";
}

}  // namespace app
