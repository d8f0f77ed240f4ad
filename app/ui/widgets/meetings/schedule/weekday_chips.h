// The days of the week on which something takes place.
#pragma once

#include <chrono>

#include "toolkit/widgets/ui.h"

namespace app {

class WeekdayChips : public ui::Component {
 public:
  /// `onPressed` hears which day was pressed. Only show() changes which days are marked.
  WeekdayChips(const std::string& name, const std::function<void(std::chrono::weekday)>& onPressed);
  void show(const std::vector<std::chrono::weekday>& days);

 private:
  std::vector<ui::El> chips_;  // from Sunday on
};

}  // namespace app
