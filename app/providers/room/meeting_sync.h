// When to ask what the service tells only to who is in a meeting, as which video plays there.
//
//   const MeetingSync sync_{meetingId_, [this] { askForSession(); }};  the last member
#pragma once

#include "providers/room/room_provider.h"
#include "services/realtime/websocket_notifier.h"

namespace app {

/// Calls `ask` whenever the user has come into the meeting and the realtime channel is open: also after each loss of
/// one of them, when something may have been missed. Who asks earlier, as from the waiting room, loses the channel.
class MeetingSync {
 public:
  MeetingSync(std::string meetingId, std::function<void()> ask,
              std::shared_ptr<RoomNotifier> room = roomNotifierProvider(),
              std::shared_ptr<WebSocketNotifier> channel = webSocketNotifierProvider());

 private:
  void follow();

  const std::string meetingId_;
  const std::function<void()> ask_;
  const std::shared_ptr<RoomNotifier> room_;
  const std::shared_ptr<WebSocketNotifier> channel_;
  bool canAsk_ = false;
  Timer asking_;
  Subscription roomListener_, channelListener_;
};

}  // namespace app
