// A span of days for a filter, chosen from a calendar or by name: "Last 7 days".
//
//   if (const auto chosen = co_await showAppDateRangePicker(filterButton, {.initial = range_})) range_ = chosen->range;
#pragma once

#include <vector>

#include "toolkit/widgets/ui.h"
#include "ui/widgets/common/date_range.h"

namespace app {

struct DateRangePickerOptions {
  std::optional<DateRange> initial = std::nullopt;
  std::optional<std::chrono::year_month_day> first = std::nullopt, last = std::nullopt;  // else five years each way
  std::vector<AppDatePreset> presets = {AppDatePreset::today,  AppDatePreset::yesterday, AppDatePreset::last7,
                                        AppDatePreset::last30, AppDatePreset::thisMonth, AppDatePreset::lastMonth,
                                        AppDatePreset::allTime};
};

struct AppDateRangeResult {
  std::optional<DateRange> range;  // none: "All time"
  bool operator==(const AppDateRangeResult&) const = default;
};

/// In a wide window it hangs from the widget that opens it. Nothing if it was closed without "Apply".
Future<std::optional<AppDateRangeResult>> showAppDateRangePicker(GtkWidget* opener, DateRangePickerOptions options);

}  // namespace app
