// For hosts: the people who are invited and haven't come, with buttons to call them.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/ring_host_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

class NotHereYetSection : public ui::Component {
 public:
  explicit NotHereYetSection(const std::string& meetingId);

 private:
  struct Invitee {
    RingCandidate person;
    std::string call;  // as in RingHostState::states; empty if there was none
    const std::string& id() const { return *person.canonicalId; }
    bool operator==(const Invitee&) const = default;
  };
  void refresh();
  ui::El personRow(const Invitee& invitee);
  ui::El stateOf(const Invitee& invitee);
  Task<void> ring(Task<Result<>> call);

  const std::shared_ptr<RingHostNotifier> calls_;
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  ui::El heading_, ringAll_;
  const ui::El people_ = ui::column(0);
  RowsAsRead<std::string> rowsAsRead_;
  Unseen moved_;  // all of it, when the waiting room above grows or shrinks
};

}  // namespace app
