// Somebody's shared screen on the stage, and everybody beside it.
#pragma once

#include "ui/widgets/room/screen_share/screen_share_banner.h"
#include "ui/widgets/room/screen_share/screen_share_view.h"
#include "ui/widgets/room/stage/fullscreen_stage.h"
#include "ui/widgets/room/stage/stage_layout.h"

namespace app {

class PresentationLayout : public ui::Component {
 public:
  PresentationLayout();
  /// While somebody shares.
  void show(const RoomScene& scene);

 private:
  void putOnStage(const media::Participant& sharer);
  void showForm();

  StageLayout* layout_ = new StageLayout;
  ScreenShareBanner* banner_ = new ScreenShareBanner;  // in a narrow window; the chip in a wide one
  ScreenShareBanner* footer_ = nullptr;                // on the whole screen
  ScreenShareView* screen_ = nullptr;
  std::string sharer_;  // whose it is, by sid
  ui::El chip_, name_, hand_, slow_;
};

}  // namespace app
