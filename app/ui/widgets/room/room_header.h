// What frames the meeting: who speaks, how long it runs, the connection, and what all must know.
#pragma once

#include "media/room.h"
#include "ui/widgets/common/common.h"

namespace app {

class RoomHeader : public ui::Component {
 public:
  struct Shown {
    std::string speaker;  // empty: nobody
    std::string time;     // empty: not in the meeting
    media::ConnectionQuality quality = media::ConnectionQuality::unknown;
    bool recording = false;
    bool reconnecting = false;
    bool operator==(const Shown&) const = default;
  };
  /// In a narrow window it has two lines, the first with a way back and the `leave` button.
  explicit RoomHeader(ui::El leave);
  void show(Shown next);

 private:
  void refresh();

  Shown shown_;
  ui::El speaker_, speakerName_, reconnecting_, recording_, time_, network_, networkIcon_, networkName_;
};

/// "01:02:05", and never less than nothing.
std::string formatDuration(std::chrono::seconds duration);

ui::El recordingBadge();
ui::El reconnectingBadge();
ui::El offlineBanner();

/// The last minute of a meeting that ends by itself. `reason` as the service names it.
class EndingCountdownBanner : public ui::Component {
 public:
  EndingCountdownBanner();
  void show(std::optional<int> secondsLeft, const std::string& reason);

 private:
  ui::El text_;
};

}  // namespace app
