// Who is invited to a meeting or takes part in it. Its host invites others and takes people off.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/rows_as_read.h"

namespace app {

class ParticipantsCard : public ui::Component {
 public:
  explicit ParticipantsCard(std::shared_ptr<MeetingDetailsNotifier> details);

 private:
  void show(const MeetingDetailsState& now);
  struct Person;
  ui::El personRow(const Person& person);
  Task<void> add();
  Task<void> remove(ParticipantResponse person);

  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const ui::El count_, add_, people_, nobody_;
  RowsAsRead<std::int64_t> rowsAsRead_;
};

}  // namespace app
