// The rules by which a span of days is chosen.
#pragma once

#include <chrono>
#include <optional>
#include <string>

#include "core/utils/date_time_utils.h"

namespace app {

enum class AppDatePreset { today, yesterday, last7, last30, thisMonth, lastMonth, next7, next30, allTime };

/// "Last 7 days".
std::string presetLabel(AppDatePreset preset);
/// None: without bounds.
std::optional<DateRange> resolveRange(AppDatePreset preset, std::chrono::year_month_day today);

/// What has been chosen so far.
struct DateRangeChoice {
  std::optional<std::chrono::year_month_day> start, end;
  std::optional<AppDatePreset> preset;

  /// The first day begins a range, and one that isn't before it ends it. Any other begins anew.
  void tap(std::chrono::year_month_day day);
  void apply(AppDatePreset next, std::chrono::year_month_day today);
  bool isComplete() const { return preset == AppDatePreset::allTime || (start && end); }
};

}  // namespace app
