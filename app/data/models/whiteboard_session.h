// Which whiteboard a meeting has open. The service keeps it, and tells everybody.
#pragma once

#include "data/records/record.h"

namespace app {

struct WhiteboardSession {
  RECORD(WhiteboardSession);
  FIELD(std::string, boardUuid, "");
  FIELD(std::string, state, "closed");  ///< or "open"
  FIELD(std::optional<std::string>, title);
  FIELD(std::int64_t, epoch, 0);  ///< of the board; also when it is closed, for the next one
  FIELD(bool, allowAllDraw, true);
  FIELD(std::optional<std::string>, openedByChatId);
  FIELD(std::int64_t, openedAtMs, 0);
  FIELD(std::optional<std::int64_t>, breakoutRoomId);

  bool isOpen() const { return state == "open" && !boardUuid.empty(); }
};

}  // namespace app
