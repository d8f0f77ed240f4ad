// The one place that catches up: what events keep fresh is loaded again whenever some of them may have been missed.
//
//   MeetingSync sync_{meetingId_, [this](auto isLatest) { return load(isLatest); }};      the last member
//
//   Task<Result<>> Polls::load(MeetingSync::IsLatest isLatest) {
//     const auto polls = co_await repository_->polls(pass);
//     if (polls && isLatest()) set(*polls);
//     co_return done(polls);
//   }
//   void Polls::receive(const MeetingEvent& event) { sync_.heard(), update(...); }
#pragma once

#include "providers/room/room_provider.h"
#include "services/realtime/websocket_notifier.h"
#include "toolkit/async/latest.h"

namespace app {

/// The service has understood and says no: asking again won't help.
bool isFinal(const ApiException& failure);

/// Loads each time that the user has come into the meeting or back, and each time that the realtime channel opens while
/// they are in it; a join that opens the channel counts once. A load that fails is tried again, after growing pauses,
/// unless the service refuses it.
class MeetingSync : public Lifetime {
 public:
  /// False once something newer is known or was asked for: then drop the answer.
  using IsLatest = std::function<bool()>;
  using Load = std::function<Task<Result<>>(IsLatest)>;
  using Room = std::shared_ptr<StateNotifier<RoomState>>;
  using Channel = std::shared_ptr<WebSocketNotifier>;

  MeetingSync(std::string meetingId, Load load, Room room = roomNotifierProvider(),
              Channel channel = webSocketNotifierProvider());
  /// For questions that go over the channel itself, and are answered by an event: `ask` is called only while the
  /// channel is open. The service closes it on anybody who sends before they are in the meeting, as from the waiting
  /// room.
  MeetingSync(std::string meetingId, std::function<void()> ask, Room room = roomNotifierProvider(),
              Channel channel = webSocketNotifierProvider());

  /// Something has changed, and only the service knows what.
  void reload();
  /// Something else has changed the state, such as an event. If an answer is on its way, it may be older than that, so
  /// the question is asked anew.
  void heard();
  /// Counts up each time that the channel opens; never 0.
  int connection() const { return connection_; }

 private:
  bool isInside() const { return room_->state().isLive() && room_->state().meetingUuid == meetingId_; }
  void follow();
  Task<void> load(std::chrono::milliseconds pause);

  const std::string meetingId_;
  const Load load_;
  const Room room_;
  const Channel channel_;
  bool isJoined_ = false, isOpen_ = false, isLoading_ = false;
  int connection_ = 1;
  Latest loads_;
  Timer next_;
  Subscription roomListener_, channelListener_;
};

}  // namespace app
