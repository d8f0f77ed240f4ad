// The tools of the meeting's whiteboard: a column to stand beside the canvas in a wide window, else a row to stand
// below it. Where the column is too low for all of them, its last button opens a sheet with the others.
#pragma once

#include "core/utils/unseen.h"
#include "providers/whiteboard/whiteboard_drawing.h"
#include "ui/widgets/common/common.h"

namespace app {

class WhiteboardToolbar : public ui::Component {
 public:
  explicit WhiteboardToolbar(std::string meetingId);

 private:
  ui::El wideBar();
  ui::El narrowBar();

  // The controls. Each follows the board by itself.
  ui::El button(const char* id, const char* icon, const char* name, ui::Action onClick) const;
  ui::El tool(const char* id, const char* icon, const char* name, WbTool tool) const;
  ui::El shapes();
  ui::El color();
  ui::El width();
  ui::El style();
  ui::El undo() const;
  ui::El zoomOut() const;
  ui::El zoomLabel() const;
  ui::El zoomIn() const;
  ui::El hosts();
  ui::El more();

  Task<void> chooseColor(ui::El button);
  Task<void> chooseStyle();
  Task<void> showMore();

  const std::string meetingId_;
  const std::shared_ptr<WhiteboardController> board_ = whiteboardNotifierProvider(meetingId_);
  const std::shared_ptr<WhiteboardDrawing> hand_ = whiteboardDrawingProvider(meetingId_);
  AsRead<bool> everybodyDraws_;
};

}  // namespace app
