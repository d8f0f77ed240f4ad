// What a meeting says when it cannot show people.
#pragma once

#include "providers/room/room_reconnect_controller.h"
#include "ui/widgets/common/common.h"

namespace app {

struct RoomMessage {
  std::string icon, title, body;
  bool canRejoin = false, canLeave = false;
  bool operator==(const RoomMessage&) const = default;
};

/// Nothing while people can be seen, or are about to be.
std::optional<RoomMessage> roomMessageFor(const RoomState& room, const RoomReconnectStatus& reconnect);

class RoomMessageView : public ui::Component {
 public:
  RoomMessageView(ui::Action onRejoin, ui::Action onLeave);
  void show(const RoomMessage& message);

 private:
  ui::El icon_, title_, body_, rejoin_, leave_;
};

}  // namespace app
