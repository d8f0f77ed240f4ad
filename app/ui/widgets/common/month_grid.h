// A month of days to choose from, in the client's language. Arrows lead from day to day, Page Up and Page Down from
// month to month, Home and End through the week.
#pragma once

#include <chrono>
#include <optional>

#include "l10n/dates.h"
#include "toolkit/widgets/ui.h"

namespace app {

class MonthGrid : public ui::Component {
 public:
  using Day = std::chrono::year_month_day;
  struct Options {
    Day first, last;  // that can be chosen
    std::function<void(Day)> onChosen;
    std::chrono::weekday weekBegins = firstWeekday();
  };

  explicit MonthGrid(Options options);

  /// Shows this day's month; the day is the one that Tab leads to.
  void show(Day day);
  /// Marks a day, or all from one to another. The month in sight stays.
  void mark(std::optional<Day> start, std::optional<Day> end);
  /// Gives the keyboard to the day that Tab leads to.
  void focus() { button(day_).focus(); }

 private:
  ui::El button(Day day) const { return buttons_[unsigned(day.day()) - 1]; }
  ui::El dayButton(Day day);
  void turn(int months);
  void refresh();
  bool handleKey(guint key);

  const Options options_;
  const Day today_;
  Day day_;
  std::optional<Day> start_, end_;
  ui::El title_, previous_, next_, grid_;
  std::vector<ui::El> buttons_;
};

}  // namespace app
