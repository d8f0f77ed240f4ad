// Whose hand is up.
#pragma once

#include "providers/room/meeting_events.h"
#include "providers/room/participants_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingHands : public ui::Component {
 public:
  MeetingHands(ui::El page, const std::string& meetingId);

 private:
  void raise(const std::string& identity);

  const std::shared_ptr<ValueNotifier<std::set<std::string>>> hands_ = raisedHandsProvider();
  const std::shared_ptr<MeetingEvents> events_;
  Subscription raised_, lowered_;
};

}  // namespace app
