// Buttons above a list that say how it is filtered, and let the user change that.
#pragma once

#include "ui/widgets/common/app_date_range_picker.h"

namespace app {

/// `caption` shows what is chosen, and may change. `symbol` may be null.
ui::El filterButton(const char* symbol, ui::El caption, const char* name, ui::Action onClick);

/// For lists of what has already been.
DateRangePickerOptions upToToday();

/// For a span of days.
class DateRangeFilter : public ui::Component {
 public:
  struct Options {
    const char* name = "";  // shown as long as nothing is chosen
    std::function<void(const std::optional<DateRange>&)> onChosen;
    std::function<DateRangePickerOptions()> picker = upToToday;
  };
  explicit DateRangeFilter(Options options);

  void show(const std::optional<DateRange>& range);
  const std::optional<DateRange>& range() const { return range_; }

 private:
  Task<void> choose();
  const Options options_;
  const ui::El caption_;
  std::optional<DateRange> range_;
};

}  // namespace app
