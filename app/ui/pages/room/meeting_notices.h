// What changes for everybody in the meeting: its end comes near, or the host decides anew what people may
// send.
#pragma once

#include <array>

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
  void tellWhatIsForbidden();

  const std::shared_ptr<MeetingEvents> events_;
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  bool audioOn_ = false, videoOn_ = false;  // as the details said last
  std::array<bool, 3> had_{};               // the rights to speak, to show video and to share
  std::string lost_;                        // what the user has read about rights that are gone
  Subscription expiring_, ended_, updated_;
  MeetingSync sync_;  // of the details
};

}  // namespace app
