/*
 * Describes how the camera is being sent and logs that line when it has changed. A timer repeats
 * look() every ten seconds, and write() compares the new text with the string behind last_.
 */
#include "providers/room/camera_send_report.h"

#include <fmt/format.h>

#include <algorithm>

namespace app {

using Layer = media::SendStats::Layer;

std::string describeVideoSend(std::vector<Layer> layers) {
  if (layers.empty()) return "no layers";
  std::ranges::sort(layers, std::greater(), &Layer::width);
  std::string sizes, limits;
  for (const Layer& layer : layers) {
    const bool isOff = !layer.width || !layer.height;
    sizes += (sizes.empty() ? "" : " | ") + (layer.rid.empty() ? "f" : layer.rid) + " ";
    sizes += isOff ? "off" : fmt::format("{}x{}@{:.0f}", layer.width, layer.height, layer.fps);
    // A limit shared by several layers is named once: two layers limited by "cpu" give
    // "limited=cpu".
    if (layer.limitedBy.empty() || layer.limitedBy == "none" || limits.contains(layer.limitedBy)) continue;
    limits += (limits.empty() ? "" : ",") + layer.limitedBy;
  }
  return sizes + " | limited=" + (limits.empty() ? "none" : limits);
}

// The constructor's call only arms the timer, so the first line comes after ten seconds.
void CameraSendReport::look() {
  timer_.start(std::chrono::seconds(10), [this] {
    look();
    spawn(write(room_, last_));
  });
}

// Static, with shared pointers by value: a write that still waits for its answer doesn't need the
// object.
Task<void> CameraSendReport::write(std::shared_ptr<media::Room> room, std::shared_ptr<std::string> last) {
  if (!room->isConnected() || !room->participants().front()->find(media::Source::camera)) co_return;
  try {
    const std::string now = describeVideoSend((co_await room->sendStats(media::Source::camera)).layers);
    if (std::exchange(*last, now) != now) g_info("Camera send: %s", now.c_str());
  } catch (const media::RoomError& error) {
    g_debug("Camera send stats unavailable: %s", error.what());
  }
}

}  // namespace app
