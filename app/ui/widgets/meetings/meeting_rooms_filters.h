// Above the lists of the meetings page: which days, which role, and what previous meetings must have.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class MeetingRoomsFilters : public ui::Component {
 public:
  MeetingRoomsFilters();

 private:
  ui::El rangeButton();
  ui::El roleButton();
  Task<void> chooseRange();

  ui::El range_;
};

}  // namespace app
