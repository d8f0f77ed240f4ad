// A large stage, and beside it a strip with the tiles of everybody who is not on it; below it in a narrow window that
// is higher than wide.
#pragma once

#include "ui/widgets/room/participant_tile.h"
#include "ui/widgets/shell/fullscreen_mode.h"

namespace app {

class StageLayout : public ui::Component {
 public:
  StageLayout();
  /// What stands on the stage, in place of what was there.
  void setStage(ui::El content);
  void showStrip(const Participants& participants, const RoomScene& scene);

 private:
  void arrange(bool isBelow);
  void refresh();

  const std::shared_ptr<FullscreenMode> fullscreen_ = fullscreenModeProvider();
  ui::El stage_, handle_, people_, strip_;
  std::vector<ParticipantTile*> tiles_;
  bool isFolded_ = false, isBelow_ = false;
};

}  // namespace app
