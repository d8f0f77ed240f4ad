// How long the meeting has been running, and when it will end by itself. Goes on every second while
// somebody watches.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/meeting_events.h"
#include "providers/room/room_provider.h"

namespace app {

struct MeetingTime {
  std::optional<std::chrono::seconds> elapsed;  ///< none while the user isn't in it
  std::optional<int> secondsLeft;               ///< none if it has no end
  std::string endReason;                        ///< as the service names it
  bool operator==(const MeetingTime&) const = default;
};

class MeetingClock : public StateNotifier<MeetingTime> {
 public:
  explicit MeetingClock(std::string meetingId);

 private:
  void follow(const RoomState& room);
  void endIn(double seconds, const std::string& reason);
  std::optional<Time> start() const;
  void tick();

  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const std::shared_ptr<MeetingEvents> events_;
  std::optional<Time> connectedAt_, endsAt_;
  std::string endReason_;
  bool isInside_ = false;
  Timer next_;
  std::vector<Subscription> subscriptions_;
};
inline Provider<MeetingClock, std::string> meetingClockProvider;

}  // namespace app
