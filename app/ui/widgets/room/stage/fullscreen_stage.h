// What can fill the whole screen, by a double press or its button.
#pragma once

#include "toolkit/widgets/ui.h"
#include "ui/widgets/shell/fullscreen_mode.h"

namespace app {

/// There its controls go after a moment, and come back with a press. Its root gets the pointer's events
/// wherever the content doesn't want them.
class FullscreenStage : public ui::Component {
 public:
  /// The caption stands beside the button.
  FullscreenStage(ui::El content, ui::El caption);

 private:
  bool onPress(const GdkEventButton& press);
  bool onRelease(const GdkEventButton& release);
  void showControls(bool visible);

  const std::shared_ptr<FullscreenMode> mode_ = fullscreenModeProvider();
  ui::El button_, controls_;
  double pressedX_ = 0, pressedY_ = 0;
  Timer hiding_;
};

}  // namespace app
