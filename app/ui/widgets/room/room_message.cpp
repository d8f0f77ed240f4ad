/*
 * Picks the one message that a meeting shows in place of people, and draws it. The choice runs
 * through the failure, the state of reconnecting and the phase of the room, and the first match
 * wins, so the order of the tests is part of the result. The view keeps no message, and each one
 * overwrites everything the one before it set.
 */
#include "ui/widgets/room/room_message.h"

#include "providers/room/room_failure.h"

using namespace ui;

namespace app {

using Phase = RoomState::Phase;

std::optional<RoomMessage> roomMessageFor(const RoomState& room, const RoomReconnectStatus& reconnect) {
  using Next = RoomFailureRule::Next;
  const auto* rule = room.failure ? &ruleFor(*room.failure) : nullptr;
  if (rule && rule->next == Next::ask) return std::nullopt;
  // Both flags stay false here, so neither button shows.
  if (rule && rule->next != Next::rejoin) return RoomMessage{"meeting_room", *rule->title, textOf(*room.failure)};
  const int seconds = int(reconnect.remaining.count());
  // Both countdowns come before a failure that permits a rejoin: while one runs, it hides that
  // failure and offers only the rejoin button.
  if (reconnect.phase == RoomReconnectStatus::Phase::waitingForNetwork)
    return RoomMessage{"wifi_off", texts.room_waitingForNetworkTitle, texts.room_waitingForNetworkBody(seconds), true};
  if (reconnect.phase == RoomReconnectStatus::Phase::reconnecting)
    return RoomMessage{"sync", texts.room_reconnecting, texts.room_reconnectingBody(seconds), true};
  // Only a rule with `rejoin` gets this far.
  if (rule) return RoomMessage{"warning", *rule->title, textOf(*room.failure), true, true};
  if (room.phase == Phase::disconnected)
    return RoomMessage{"meeting_room", texts.room_disconnectedTitle, texts.room_connectionInactive, true, true};
  return std::nullopt;
}

RoomMessageView::RoomMessageView(Action onRejoin, Action onLeave) {
  icon_ = icon("", 64);
  title_ = paragraph("", "title").centered().id("room-message");
  body_ = paragraph("", "message-body").centered();
  rejoin_ = button(texts.room_rejoin, "message-button", std::move(onRejoin)).id("rejoin");
  leave_ = button(texts.room_leaveMeeting, "message-button plain", std::move(onLeave)).id("leave-after-failure");
  setRoot(scroll(column(0, {icon_, title_, body_, rejoin_.align(kCenter), leave_.align(kCenter)})
                     .css("room-message")
                     .role(ATK_ROLE_ALERT)
                     .align(kCenter, kCenter)));
}

void RoomMessageView::show(const RoomMessage& message) {
  icon_.icon(message.icon);
  title_.text(message.title);
  body_.text(message.body);
  rejoin_.visible(message.canRejoin);
  leave_.visible(message.canLeave);
}

}  // namespace app
