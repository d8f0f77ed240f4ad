// Whether a meeting repeats, how often, on which days, and until when.
#pragma once

#include "ui/widgets/meetings/schedule/schedule_rows.h"
#include "ui/widgets/meetings/schedule/weekday_chips.h"

namespace app {

class RecurrenceEditor : public ui::Component {
 public:
  explicit RecurrenceEditor(SchedulePtr schedule);

 private:
  using Numbers = AppDropdown<int>;
  template <class Change>
  void edit(Change change) {
    schedule_->edit([&](ScheduleForm& form) { change(form.recurrence); });
  }
  Numbers* numbers(const std::string& name, int last, int Recurrence::* part);
  ui::El monthlyPattern();
  ui::El ending();
  Task<void> chooseEndDate();
  void show(const Recurrence& now);

  const SchedulePtr schedule_;
  AppCheckbox* repeats_;
  AppSwitch* repeatsNarrow_;
  ui::El details_, fixed_, weekly_, monthly_, noun_, timesNoun_;
  AppDropdown<RepeatUnit>* unit_;
  Numbers *interval_, *times_, *dayOfMonth_, *nth_, *nthDay_;
  WeekdayChips* days_;
  SettingsRadioGroup<bool>* pattern_;  // by weekday
  SettingsRadioGroup<RepeatEnd>* end_;
  FieldButton* endDate_;
};

}  // namespace app
