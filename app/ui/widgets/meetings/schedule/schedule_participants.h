// Who is invited to a planned meeting: the host adds and removes people at once, without saving the form.
#pragma once

#include "ui/widgets/common/rows_as_read.h"
#include "ui/widgets/meetings/schedule/schedule_rows.h"

namespace app {

class ScheduleParticipants : public ui::Component {
 public:
  ScheduleParticipants(SchedulePtr schedule, const MeetingModel& meeting);

 private:
  ui::El personRow(const ParticipantResponse& person);
  Task<void> add();
  Task<void> remove(ParticipantResponse person);

  const SchedulePtr schedule_;
  const MeetingModel meeting_;
  RowsAsRead<std::int64_t> rowsAsRead_;
};

}  // namespace app
