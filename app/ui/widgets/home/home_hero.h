// The banner of the home page, with the time and the day.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class HomeHero : public ui::Component {
 public:
  HomeHero();

 private:
  void show(std::chrono::system_clock::time_point now);

  const ui::El time_, dayPeriod_, date_;
};

}  // namespace app
