// Above the lists of the meetings page: which days, which role, and what previous meetings must have.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

class MeetingRoomsFilters : public ui::Component {
 public:
  enum class Form { line, sheet };
  explicit MeetingRoomsFilters(Form form = Form::line);

 private:
  ui::El rangeButton();
  ui::El roleButton();

  const Form form_;
};

/// For a narrow window. What is chosen there holds at once.
Task<void> showMeetingRoomsFilters(ui::Component& page);

}  // namespace app
