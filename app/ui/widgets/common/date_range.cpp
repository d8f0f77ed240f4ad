/*
 * Turns presets into labels and spans of days, and keeps the state of a range that is being tapped
 * together. Both ends of a span belong to it. apply() fills the choice from a preset, while tap()
 * builds it day by day and drops the preset.
 */
#include "ui/widgets/common/date_range.h"

#include "l10n/texts.h"

using namespace std::chrono;

namespace app {

std::string presetLabel(AppDatePreset preset) {
  switch (preset) {
    case AppDatePreset::today:
      return texts.homeToday;
    case AppDatePreset::yesterday:
      return texts.chat_yesterday;
    case AppDatePreset::last7:
      return texts.meetings_rangeLast7;
    case AppDatePreset::last30:
      return texts.meetings_rangeLast30;
    case AppDatePreset::thisMonth:
      return texts.dateRange_thisMonth;
    case AppDatePreset::lastMonth:
      return texts.dateRange_lastMonth;
    case AppDatePreset::next7:
      return texts.meetings_rangeNext7;
    case AppDatePreset::next30:
      return texts.meetings_rangeNext30;
    case AppDatePreset::allTime:
      return texts.dateRange_allTime;
  }
  return "";
}

std::optional<DateRange> resolveRange(AppDatePreset preset, year_month_day today) {
  // Days of the calendar: when clocks change, one of them has 23 or 25 hours.
  const auto from = [today](int first, int last) {
    // Both ends count, so seven days are from(-6, 0): on 10 March that is 4 to 10 March.
    return DateRange{sys_days(today) + days(first), sys_days(today) + days(last)};
  };
  // Taking a month from January gives December of the year before.
  const year_month month = today.year() / today.month(), before = month - months(1);
  switch (preset) {
    case AppDatePreset::today:
      return from(0, 0);
    case AppDatePreset::yesterday:
      return from(-1, -1);
    case AppDatePreset::last7:
      return from(-6, 0);
    case AppDatePreset::last30:
      return from(-29, 0);
    case AppDatePreset::thisMonth:
      return DateRange{month / 1, today};
    case AppDatePreset::lastMonth:
      return DateRange{before / 1, before / last};
    case AppDatePreset::next7:
      return from(0, 6);
    case AppDatePreset::next30:
      return from(0, 29);
    case AppDatePreset::allTime:
      return std::nullopt;
  }
  return std::nullopt;
}

void DateRangeChoice::tap(year_month_day day) {
  preset.reset();
  // Taps on 5 and 9 give 5 to 9, and a third on 7 begins anew there. Tapping one day twice gives a
  // range of that single day.
  if (start && !end && day >= *start) {
    end = day;
  } else {
    start = day;
    end.reset();
  }
}

void DateRangeChoice::apply(AppDatePreset next, year_month_day today) {
  preset = next;
  // Cleared first, because allTime has no range to put here; isComplete() accepts it by its
  // preset.
  start.reset(), end.reset();
  if (const auto range = resolveRange(next, today)) start = range->start, end = range->end;
}

}  // namespace app
