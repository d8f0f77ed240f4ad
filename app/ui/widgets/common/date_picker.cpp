/*
 * Hangs a month grid from the field and waits until a day is chosen or the calendar is closed.
 */
#include "ui/widgets/common/date_picker.h"

#include "ui/widgets/common/month_grid.h"

using namespace ui;

namespace app {

constexpr int kWidth = 308;

Task<std::optional<MonthGrid::Day>> showDatePicker(GtkWidget* field, MonthGrid::Day day, DateLimits limits) {
  const auto build = [&](Close<MonthGrid::Day> close) {
    auto* month = new MonthGrid({.first = limits.first, .last = limits.last, .onChosen = std::move(close)});
    month->show(day);
    month->mark(day, day);
    // Comes after show(), so that the keyboard starts at the given day and not at today.
    month->focus();
    return month->root();
  };
  co_return co_await showAnchoredContent<MonthGrid::Day>(
      field, build, {.css = "calendar", .minWidth = kWidth, .maxWidth = kWidth, .role = ATK_ROLE_DIALOG});
}

}  // namespace app
