// Whose hand is up. The service keeps no list of them. So a hand goes down when its owner leaves, and every client
// tells of its own hand again after a loss, and to people who join later.
#pragma once

#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/meeting_events.h"
#include "providers/room/meeting_sync.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingHands : public ui::Component {
 public:
  MeetingHands(ui::El page, std::string meetingId);

 private:
  void raise(const std::string& identity);
  void lower(const std::string& identity);
  void follow(const RoomState& room);
  void tellOwnAgain();

  const std::string meetingId_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<ValueNotifier<std::set<std::string>>> hands_ = raisedHandsProvider();
  const std::shared_ptr<MeetingEvents> events_ = meetingEventsProvider(meetingId_);
  /// The sid that each hand's owner had when they were first seen. Somebody who joins again gets another one.
  std::map<std::string, std::string> sids_;
  media::ParticipantPtr self_;  // null once the meeting is lost
  Subscription raised_, lowered_, newcomers_;
  Timer greeting_;
  MeetingSync sync_{meetingId_, [this] { tellOwnAgain(); }};
};

}  // namespace app
