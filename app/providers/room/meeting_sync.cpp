#include "providers/room/meeting_sync.h"

namespace app {

MeetingSync::MeetingSync(std::string meetingId, std::function<void()> ask, std::shared_ptr<RoomNotifier> room,
                         std::shared_ptr<WebSocketNotifier> channel)
    : meetingId_(std::move(meetingId)),
      ask_(std::move(ask)),
      room_(std::move(room)),
      channel_(std::move(channel)),
      roomListener_(room_->listen([this](const RoomState&) { follow(); })),
      channelListener_(channel_->listen([this](const WebSocketState&) { follow(); })) {
  follow();
}

void MeetingSync::follow() {
  const RoomState& room = room_->state();
  const bool canAsk = room.isLive() && room.meetingUuid == meetingId_ && channel_->state().isConnected();
  if (std::exchange(canAsk_, canAsk) == canAsk) return;
  if (!canAsk) return asking_.stop();
  asking_.start({}, ask_);  // not at once: joining may open the channel anew, with the rights of a participant
}

}  // namespace app
