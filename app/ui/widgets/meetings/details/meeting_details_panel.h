// Beside the list of meetings: when one of them takes place, or took place, and with whom.
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

class MeetingDetailsPanel : public ui::Component {
 public:
  MeetingDetailsPanel();
  /// Without a meeting, it says that none is selected. `isPast`: the meeting stands among the previous ones.
  void show(const std::optional<MeetingModel>& meeting, bool isPast);

 private:
  const ui::El close_, body_, none_;
};

}  // namespace app
