// What panels beside the meeting are made of, so that they all look and behave alike.
//
//   panel_ = new RoomSidePanel({.title = texts.room_settings, .onClose = close, .body = scroll(column(12, {
//       roomPanelSectionLabel(texts.room_audio),
//       roomPanelCard(column(0, {...})),
//   }))});
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

/// What a panel gets from its place beside the meeting, or in a sheet.
struct RoomPanelPlace {
  std::string meetingId;
  std::string start;  ///< see RoomPanels
  ui::Action close;   ///< the panel is gone afterwards
};

class RoomSidePanel : public ui::Component {
 public:
  struct Parts {
    std::string title;
    ui::Action onClose;
    ui::Action onBack = nullptr;    ///< for a page within the panel
    ui::El headerAction = nullptr;  ///< before the close button
    ui::El body = nullptr;          ///< takes the height that is left
    ui::El footer = nullptr;
  };
  explicit RoomSidePanel(const Parts& parts);
  void setTitle(const std::string& title);
  void offerBack(bool on) { back_.visible(on); }

 private:
  ui::El back_;
  ui::El title_ = ui::text("", "subtitle");
};

/// For a body of which only a part scrolls. In a sheet it is as high as what is in it.
ui::El panelScroll(ui::El content);

/// The dark frame of a panel that stands beside the meeting.
ui::El dockedPanelShell(ui::El panel);

/// A box that holds together what belongs together, and the heading above one.
ui::El roomPanelCard(ui::El content);
ui::El roomPanelSectionLabel(const std::string& heading);

}  // namespace app
