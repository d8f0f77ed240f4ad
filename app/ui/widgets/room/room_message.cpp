#include "ui/widgets/room/room_message.h"

#include <algorithm>

#include "core/utils/server_time.h"
#include "l10n/dates.h"
#include "services/api_error_text.h"

using namespace ui;

namespace app {

using Phase = RoomState::Phase;

static bool isOneOf(const std::string& code, std::initializer_list<std::string_view> codes) {
  return std::ranges::count(codes, code) > 0;
}

bool awaitsAnswer(const RoomState& room) {
  return room.failure && isOneOf(room.failure->code,
                                 {"passcode_required", "already_joined", "waiting_room_required",
                                  "authentication_required", "meeting_ended_by_host", "removed_from_meeting_by_host"});
}

std::string refusalText(const ApiException& failure) {
  if (failure.code == "meeting_link_expired") return texts.room_linkExpired;
  if (failure.code == "meeting_not_started") return texts.meeting_notStartedYet;
  if (failure.code != "not_in_schedule") return "";
  const Value* next = failure.fields.at("nextOccurrence");
  const auto* text = next ? next->as<std::string>() : nullptr;
  const auto opens = text ? parseServerTime(*text) : std::nullopt;
  if (!opens) return texts.room_roomNotOpenYet;
  return texts.room_roomOpensAt(formatDate(*opens, localPattern("MMMEdjm", "EEE, MMM d • h:mm a")));
}

std::optional<RoomMessage> roomMessageFor(const RoomState& room, const RoomReconnectStatus& reconnect) {
  if (awaitsAnswer(room)) return std::nullopt;
  if (room.failure) {
    const auto& failure = *room.failure;
    const std::string text = refusalText(failure);
    if (!text.empty() || failure.code == "plan_limit" || isOneOf(std::to_string(failure.status), {"401", "403", "404"}))
      return RoomMessage{"meeting_room", texts.room_cantJoinTitle, text.empty() ? apiErrorText(failure) : text};
  }
  const int seconds = int(reconnect.remaining.count());
  if (reconnect.phase == RoomReconnectStatus::Phase::waitingForNetwork)
    return RoomMessage{"wifi_off", texts.room_waitingForNetworkTitle, texts.room_waitingForNetworkBody(seconds), true};
  if (reconnect.phase == RoomReconnectStatus::Phase::reconnecting)
    return RoomMessage{"sync", texts.room_reconnecting, texts.room_reconnectingBody(seconds), true};
  if (room.phase == Phase::error) {
    const bool isReplaced = room.failure && room.failure->code == "duplicate_meeting_session";
    return RoomMessage{"warning", texts.room_disconnectedTitle,
                       isReplaced ? texts.room_openedAnotherDevice : texts.room_connectionInterrupted, true, true};
  }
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
  setRoot(column(0, {icon_, title_, body_, rejoin_.align(kCenter), leave_.align(kCenter)})
              .css("room-message")
              .role(ATK_ROLE_ALERT)
              .align(kCenter, kCenter)
              .expand(true, true));
}

void RoomMessageView::show(const RoomMessage& message) {
  icon_.icon(message.icon);
  title_.text(message.title);
  body_.text(message.body);
  rejoin_.visible(message.canRejoin);
  leave_.visible(message.canLeave);
}

}  // namespace app
