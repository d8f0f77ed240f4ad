// What the others are doing on a whiteboard right now: the strokes that they are drawing, and where they point.
#pragma once

#include "data/models/whiteboard_board.h"
#include "data/models/whiteboard_wire.h"

namespace app {

class WbLive {
 public:
  using Clock = std::chrono::steady_clock;

  // Each returns whether something looks different now.

  /// Takes a packet on kWbLiveTopic. Ignores strokes that are on the board already.
  bool take(std::string_view packet, const std::string& sender, const std::string& name, const WbBoard& board,
            Clock::time_point now = Clock::now());
  /// The stroke has arrived as an operation.
  bool finish(const std::string& id);
  /// Somebody has left.
  bool forget(const std::string& sender);
  /// Drops whatever hasn't changed for five seconds. To be called every second or two.
  bool expire(Clock::time_point now = Clock::now());

  std::vector<WbMark> strokes() const;
  std::vector<WbRemoteCursor> cursors() const;

 private:
  struct Stroke {
    WbMark mark;
    Clock::time_point seen;
  };
  struct Cursor {
    WbRemoteCursor cursor;
    Clock::time_point seen;
  };
  bool extend(const WbLivePacket& packet, const std::string& sender, Clock::time_point now);

  std::map<std::pair<std::string, std::string>, Stroke> strokes_;  // by sender and stroke
  std::map<std::string, Cursor> cursors_;                          // by sender
};

}  // namespace app
