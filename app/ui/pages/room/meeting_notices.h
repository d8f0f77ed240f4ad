// What changes for everybody in the meeting: its end comes near, or the host decides anew what people may
// send.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/meeting_events.h"
#include "providers/room/meeting_sync.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingNotices : public ui::Component {
 public:
  MeetingNotices(ui::El page, const std::string& meetingId);

 private:
  void warnOfEnd(const MeetingEvent& event);
  void obey(const MeetingEvent& event);
  void endWhatIsForbidden(const MeetingDetailsState& details);

  const std::shared_ptr<MeetingEvents> events_;
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  bool audioOn_ = false, videoOn_ = false;  // as the details said last
  Subscription expiring_, ended_, updated_;
  MeetingSync sync_;  // of the details
};

}  // namespace app
