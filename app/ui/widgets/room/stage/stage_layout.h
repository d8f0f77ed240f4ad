// A large stage, and beside it a strip with the tiles of everybody who is not on it; below it in a narrow window that
// is higher than wide.
#pragma once

#include "ui/widgets/room/stage/tile_strip.h"
#include "ui/widgets/shell/fullscreen_mode.h"

namespace app {

class StageLayout : public ui::Custom {
 public:
  StageLayout();
  /// Replaces what stands on the stage.
  void setStage(ui::El content);
  void showStrip(const Participants& participants, const RoomScene& scene);
  /// Makes the strip wider where a wide window has room for that, so that people are seen as well as the stage.
  void showPeopleLarge(bool areLarge);

 protected:
  void layout(const GtkAllocation& area) override;

 private:
  enum class Strip { beside, besideNarrow, below };
  void refresh();
  int thickness(ui::Size area) const;

  const std::shared_ptr<FullscreenMode> fullscreen_ = fullscreenModeProvider();
  TileStrip* people_ = new TileStrip;
  ui::El stage_, handle_, strip_;
  Strip place_ = Strip::beside;
  bool isFolded_ = false, areLarge_ = false;
};

}  // namespace app
