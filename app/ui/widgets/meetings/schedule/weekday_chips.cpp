/*
 * Lays out seven chips, one for each weekday, which report a press but leave their marks alone
 * until show() is called.
 */
#include "ui/widgets/meetings/schedule/weekday_chips.h"

#include <algorithm>

#include "l10n/dates.h"

using namespace ui;
using std::chrono::weekday;

namespace app {

WeekdayChips::WeekdayChips(const std::string& name, const std::function<void(weekday)>& onPressed) {
  for (unsigned i = 0; i < 7; ++i) {
    const weekday day(i);
    const El letter = text(formatWeekday(day, "EEEEE")).centered();
    chips_.push_back(pressable(letter, formatWeekday(day, "EEEE"), "day-chip", [=] { onPressed(day); }));
  }
  setRoot(flow(6, chips_).label(name).role(ATK_ROLE_PANEL));
  show({});
}

void WeekdayChips::show(const std::vector<weekday>& days) {
  // The index is the weekday's number with Sunday as 0, so chips_[3] is Wednesday. An empty list
  // clears the marks.
  for (unsigned i = 0; i < 7; ++i) setChecked(chips_[i], std::ranges::find(days, weekday(i)) != days.end());
}

}  // namespace app
