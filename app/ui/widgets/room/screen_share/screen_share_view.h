// A shared screen, as large as there is room for it.
#pragma once

#include "providers/preferences/screen_share_prefs_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_scene.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class ScreenShareView : public ui::Custom {
 public:
  ScreenShareView();
  void show(const media::Participant& sharer);
  /// The wheel and two fingers on this widget, which covers the same area, bring it closer; it can then be
  /// dragged.
  void zoomWith(GtkWidget* events);

 protected:
  /// The picture fits any room, and so do the notices on it.
  ui::Size minimum() const override { return {}; }

 private:
  const std::shared_ptr<ScreenSharePrefsNotifier> prefs_ = screenSharePrefsProvider();
  VideoView* video_;
  ui::El placeholder_, notice_;
  double draggedX_ = 0, draggedY_ = 0;
  bool isDragged_ = false;
};

}  // namespace app
