// What the host changes for everybody while the meeting runs.
#pragma once

#include <deque>

#include "providers/meetings/meeting_details_provider.h"
#include "providers/plan_limits_provider.h"
#include "toolkit/async/latest.h"
#include "ui/widgets/room/panels/room_side_panel.h"

namespace app {

class MeetingOptionsPanel : public ui::Component {
 public:
  explicit MeetingOptionsPanel(const RoomPanelPlace& place);

 private:
  using Option = bool MeetingModel::*;
  // One switch, with its widgets and the change that is under way.
  struct Line {
    // Which flag of MeetingModel the line shows and changes.
    Option option;
    ui::El root, tick, ring;
    std::optional<bool> wanted;  // until the service has it
    // Tells the answer to the last press from answers to earlier ones.
    Latest change;
  };
  ui::El line(Option option, const char* title, const char* description);
  void refresh();
  bool isOn(const Line& line) const;
  Task<void> change(Line& line);

  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const PlanGatePtr hasWaitingRoom_ = waitingRoomUiEnabledProvider(), hasDialIn_ = planAllowsDialInProvider();
  RoomSidePanel* panel_;
  // A deque, because press handlers hold references to its elements, and adding at the end leaves
  // those valid.
  std::deque<Line> lines_;
  ui::El loading_, options_;
};

}  // namespace app
