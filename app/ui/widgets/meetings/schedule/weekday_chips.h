// The days of the week on which something takes place.
#pragma once

#include <chrono>

#include "toolkit/widgets/ui.h"

namespace app {

class WeekdayChips : public ui::Component {
 public:
  /// Tells which day was pressed. What is shown afterwards is up to show().
  WeekdayChips(const std::string& name, const std::function<void(std::chrono::weekday)>& onPressed);
  void show(const std::vector<std::chrono::weekday>& days);

 private:
  std::vector<ui::El> chips_;  // from Sunday on
};

}  // namespace app
