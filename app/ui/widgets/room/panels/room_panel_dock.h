// The place of the panels: beside the meeting in a wide window, above it as a sheet in a narrow one. There the
// settings, and a chat that opens with one person, take the whole window.
#pragma once

#include "providers/room/room_panels.h"
#include "ui/widgets/common/common.h"

namespace app {

class RoomPanelDock : public ui::Component {
 public:
  explicit RoomPanelDock(std::string meetingId);

 private:
  struct Docked {
    ui::El place;
    std::optional<std::string> start;  // where the panel in this place begins; none: there is no panel
    ui::WidgetMark formerFocus;
  };

  void changeForm();
  void refresh();
  void dock(RoomPanel panel, const std::string& start);
  void undock(Docked& docked);
  void showSheet(std::optional<RoomPanel> panel);
  Task<void> holdSheet(RoomPanel panel);
  void fillSheet(RoomPanel panel);
  ui::El build(RoomPanel panel) const;

  const std::string meetingId_;
  const std::shared_ptr<RoomPanelsNotifier> panels_ = roomPanelsProvider(meetingId_);
  bool wide_ = true;
  std::map<RoomPanel, Docked> docked_;
  std::optional<RoomPanel> sheet_;
  Docked sheetContent_;
  ui::Close<bool> closeSheet_;
  std::vector<RoomPanel> hidden_;  // as long as the window is narrow
  Timer restyled_;
};

}  // namespace app
