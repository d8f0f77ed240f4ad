// The meeting's whiteboard on the stage, with its tools and everybody beside it.
#pragma once

#include "ui/widgets/room/stage/stage_layout.h"

namespace app {

class WhiteboardLayout : public ui::Component {
 public:
  explicit WhiteboardLayout(const std::string& meetingId);
  void show(const RoomScene& scene) { layout_->showStrip(scene.participants, scene); }

 private:
  ui::El banner(const std::string& meetingId);

  StageLayout* layout_ = new StageLayout;
};

}  // namespace app
