// A day, chosen from a calendar that hangs from its field.
//
//   if (const auto day = co_await showDatePicker(field, form.startDay())) ...
#pragma once

#include <chrono>

#include "ui/widgets/common/anchored_menu.h"

namespace app {

/// Days that can be chosen, also those that have passed.
struct DateLimits {
  std::chrono::year_month_day first = std::chrono::year(2000) / 1 / 1, last = std::chrono::year(2100) / 1 / 1;
};

/// Nothing if it was closed in another way.
Task<std::optional<std::chrono::year_month_day>> showDatePicker(GtkWidget* field, std::chrono::year_month_day day,
                                                                DateLimits limits = {});

}  // namespace app
