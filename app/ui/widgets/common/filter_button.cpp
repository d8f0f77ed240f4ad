/*
 * Builds the filter buttons and the one for a span of days. A press opens the picker with the
 * current range; a choice goes through show(), which updates caption and description, and then to
 * the owner.
 */
#include "ui/widgets/common/filter_button.h"

#include "l10n/dates.h"

using namespace ui;

namespace app {

El filterButton(const char* symbol, El caption, const char* name, Action onClick) {
  const El parts = row(6);
  if (symbol) parts.add(icon(symbol, 16));
  return pressable(parts.add({caption, icon("keyboard_arrow_down", 16)}), name, "filter-button", std::move(onClick));
}

DateRangePickerOptions upToToday() { return {.last = DateTimeUtils::localDay(std::chrono::system_clock::now())}; }

static std::string rangeText(const DateRange& range) {
  const auto day = [](std::chrono::year_month_day date) { return formatDate(date, localPattern("MMMd", "d MMM")); };
  return day(range.start) + " – " + day(range.end);
}

DateRangeFilter::DateRangeFilter(Options options)
    : options_(std::move(options)), caption_(text(options_.name).expand()) {
  setRoot(filterButton("calendar_month", caption_, options_.name, [this] { return choose(); }));
}

// Doesn't call onChosen, so the owner can set the range without hearing of it as a choice.
void DateRangeFilter::show(const std::optional<DateRange>& range) {
  range_ = range;
  caption_.text(range ? rangeText(*range) : options_.name);
  root().description(range ? rangeText(*range) : "");
}

Task<void> DateRangeFilter::choose() {
  // Asked for at each press, so that a limit such as upToToday() is still right after midnight.
  DateRangePickerOptions picker = options_.picker();
  picker.initial = range_;
  const auto chosen = co_await showAppDateRangePicker(root(), std::move(picker));
  // Closing the picker without a choice leaves the filter as it was.
  if (!chosen) co_return;
  show(chosen->range);
  options_.onChosen(range_);
}

}  // namespace app
