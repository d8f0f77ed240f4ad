/*
 * Lays out one month as a grid of day buttons and moves a current day through it. The month
 * buttons, the arrow keys and a press on a day all go through show(), which keeps that day within
 * the limits and rebuilds the grid only when the month changes. refresh() then puts the marks and
 * the Tab stop on the buttons, whose order is that of the days: the first is day 1.
 */
#include "ui/widgets/common/month_grid.h"

#include <algorithm>

#include "core/utils/date_time_utils.h"
#include "l10n/texts.h"

using namespace ui;
using namespace std::chrono;

namespace app {

namespace {

constexpr int kRowHeight = 36;
// A month of 31 days that begins in the last column needs 6 + 31 = 37 cells, which is more than
// five weeks.
constexpr int kWeeks = 6;  // room for the longest month, so that nothing jumps when one turns the pages

year_month monthOf(MonthGrid::Day day) { return day.year() / day.month(); }

/// The same day some months later, or the last of a shorter month.
MonthGrid::Day addMonths(MonthGrid::Day day, int count) {
  const year_month month = monthOf(day) + months(count);
  // One month after 31 March is 30 April. The 31 isn't remembered: the next step leads to 30 May.
  return month / std::min(day.day(), (month / last).day());
}

}  // namespace

MonthGrid::MonthGrid(Options options)
    : options_(std::move(options)),
      today_(DateTimeUtils::localDay(system_clock::now())),
      title_(text("", "strong")),
      previous_(iconButton(
          "chevron_left", texts.dateRange_previousMonth, "", [this] { turn(-1); }, 20)),
      next_(iconButton(
          "chevron_right", texts.dateRange_nextMonth, "", [this] { turn(1); }, 20)),
      grid_(gtk_grid_new()) {
  const El week = row(0);
  gtk_box_set_homogeneous(week.as<GtkBox>(), TRUE);
  for (int i = 0; i < 7; ++i)
    week.add(text(formatWeekday(options_.weekBegins + days(i), "EEEEE"), "caption").centered());
  gtk_grid_set_column_homogeneous(grid_.as<GtkGrid>(), TRUE);
  onEvent(grid_, "key-press-event", [this](GdkEvent* event) { return handleKey(event->key.keyval); });
  setRoot(column(4, {row(4, {title_.expand(), previous_.id("previous-month"), next_.id("next-month")}), week,
                     grid_.size(-1, kWeeks * kRowHeight)})
              .css("month"));
  // Fills the grid, so that there are buttons to focus and mark from the start.
  show(today_);
}

El MonthGrid::dayButton(Day day) {
  const El number = text(std::to_string(unsigned(day.day()))).centered().align(kCenter, kCenter);
  static const char* const kName = "EEEEyMMMMd";
  const El button = pressable(number, formatDate(day, localPattern(kName)), "month-day", [this, day] {
    // This day is in the month in sight, so the button being pressed isn't rebuilt here.
    show(day);
    options_.onChosen(day);
  });
  return button.css("today", day == today_).enabled(day >= options_.first && day <= options_.last);
}

void MonthGrid::show(Day day) {
  // Keys and month buttons may aim past the limits; they end at the nearest day that can be
  // chosen.
  day = std::clamp(day, options_.first, options_.last);
  // Compared before day_ is replaced. The first time there are no buttons, and day_ isn't read
  // because it has no value yet.
  const bool turned = buttons_.empty() || monthOf(day) != monthOf(day_);
  day_ = day;
  if (turned) {
    grid_.clear();
    buttons_.clear();
    const year_month month = monthOf(day);
    // Empty cells before day 1, from 0 to 6. If weeks begin on Monday and the month on a Wednesday
    // it is 2, and day 31 lands in column 4 of row 4, both counted from 0.
    const int before = int((weekday(month / 1d) - options_.weekBegins).count());
    for (int i = 0; i < int(unsigned((month / last).day())); ++i) {
      buttons_.push_back(dayButton(month / std::chrono::day(i + 1)));
      gtk_grid_attach(grid_.as<GtkGrid>(), buttons_.back(), (before + i) % 7, (before + i) / 7, 1, 1);
    }
    gtk_widget_show_all(grid_);
    title_.text(formatDate(day, "LLLL y"));
    previous_.enabled(month > monthOf(options_.first));
    next_.enabled(month < monthOf(options_.last));
  }
  refresh();
}

void MonthGrid::mark(std::optional<Day> start, std::optional<Day> end) {
  start_ = start, end_ = end;
  refresh();
}

void MonthGrid::refresh() {
  // A single day gets no range ends, only the mark of a chosen one.
  const bool several = start_ && end_ && *start_ != *end_;
  for (std::size_t i = 0; i < buttons_.size(); ++i) {
    const Day day = monthOf(day_) / std::chrono::day(i + 1);
    const bool starts = day == start_, ends = day == end_, inside = several && day > *start_ && day < *end_;
    buttons_[i]
        .css("chosen", starts || ends)
        .css("between", inside)
        .css("range-start", several && starts)
        .css("range-end", several && ends);
    setChecked(buttons_[i], starts || ends || inside);
    gtk_widget_set_can_focus(buttons_[i], day == day_);  // one stop for Tab; the arrows lead on
  }
}

void MonthGrid::turn(int months) { show(addMonths(day_, months)); }

bool MonthGrid::handleKey(guint key) {
  // From right to left, later days lie to the left, so the two arrows change places.
  const bool rtl = gtk_widget_get_direction(grid_) == GTK_TEXT_DIR_RTL;
  const int inWeek = int((weekday(day_) - options_.weekBegins).count());
  const auto go = [this](Day day) {
    show(day);
    // show() may have replaced the button that had the keyboard, so it is given to the new day's
    // one.
    focus();
    return true;
  };
  // Counted in days of the calendar, so it crosses months: Down on 28 January leads to 4 February.
  const auto move = [&](int count) { return go(sys_days(day_) + days(count)); };
  switch (key) {
    case GDK_KEY_Left:
      return move(rtl ? 1 : -1);
    case GDK_KEY_Right:
      return move(rtl ? -1 : 1);
    case GDK_KEY_Up:
      return move(-7);
    case GDK_KEY_Down:
      return move(7);
    case GDK_KEY_Home:
      return move(-inWeek);
    case GDK_KEY_End:
      // With inWeek 2, Home goes back 2 days and End goes 4 ahead.
      return move(6 - inWeek);
    case GDK_KEY_Page_Up:
      return go(addMonths(day_, -1));
    case GDK_KEY_Page_Down:
      return go(addMonths(day_, 1));
    default:
      // Other keys, such as Tab, are left to GTK.
      return false;
  }
}

}  // namespace app
