// All that a host enters to plan a meeting, row by row.
#pragma once

#include "ui/widgets/meetings/schedule/invite_field.h"

namespace app {

class ScheduleFields : public ui::Component {
 public:
  explicit ScheduleFields(SchedulePtr schedule);
  /// Says below the fields what is wrong, and goes to the first of them.
  void showFaults();

 private:
  ui::El times();
  ui::El people();
  Task<void> chooseDay();
  Task<void> chooseTime();
  Task<void> chooseLength();
  Task<void> chooseZone();

  const SchedulePtr schedule_;
  ui::TextField *const title_, *const passcode_;
  FieldButton *day_, *time_, *length_, *zone_;
  InviteField* invite_ = nullptr;
};

}  // namespace app
