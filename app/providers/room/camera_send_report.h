// What the others get of the user's camera, in the log: for whoever looks into "your picture is blurred".
#pragma once

#include "media/room.h"

namespace app {

/// As "f 1280x720@30 | limited=none", the largest first.
std::string describeVideoSend(std::vector<media::SendStats::Layer> layers);

/// Looks every ten seconds and writes what has changed, as long as it lives.
class CameraSendReport {
 public:
  explicit CameraSendReport(std::shared_ptr<media::Room> room) : room_(std::move(room)) { look(); }

 private:
  void look();
  static Task<void> write(std::shared_ptr<media::Room> room, std::shared_ptr<std::string> last);

  const std::shared_ptr<media::Room> room_;
  const std::shared_ptr<std::string> last_ = std::make_shared<std::string>();
  Timer timer_;
};

}  // namespace app
