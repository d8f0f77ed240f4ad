// A meeting's whiteboard as it is shown.
#pragma once

#include "data/models/whiteboard_live.h"
#include "data/models/whiteboard_session.h"

namespace app {

struct WhiteboardState {
  std::optional<WhiteboardSession> session;  ///< while a board is open
  std::vector<WbMark> marks;                 ///< the oldest first
  std::int64_t epoch = 0;                    ///< goes up with every clear and every new board
  bool isModerator = false;                  ///< the user is host or co-host
  bool canUndo = false;                      ///< something of the user's own is there

  bool isOpen() const { return session.has_value(); }
  bool allowsAll() const { return !session || session->allowAllDraw; }
  bool canDraw() const { return isOpen() && (allowsAll() || isModerator); }
  bool operator==(const WhiteboardState&) const = default;
};

/// What the others are drawing at the moment, and where they point.
struct WbOthers {
  std::vector<WbMark> strokes;
  std::vector<WbRemoteCursor> cursors;
  bool operator==(const WbOthers&) const = default;
};

}  // namespace app
