// What can fill the whole screen, by a double press or a button.
#pragma once

#include "toolkit/widgets/ui.h"
#include "ui/widgets/shell/fullscreen_mode.h"

namespace app {

/// Enters and leaves full screen.
ui::El fullscreenButton(const char* classes);

/// Its root gets the pointer's events wherever the content doesn't want them.
class FullscreenStage : public ui::Component {
 public:
  /// On the whole screen, the controls above and below go after a moment, and come back with a press.
  explicit FullscreenStage(ui::El content, ui::El above = nullptr, ui::El below = nullptr);

 private:
  bool onPress(const GdkEventButton& press);
  bool onRelease(const GdkEventButton& release);
  void showControls(bool visible);

  const std::shared_ptr<FullscreenMode> mode_ = fullscreenModeProvider();
  std::vector<ui::El> controls_;
  bool areShown_ = true, isDoublePress_ = false;
  double pressedX_ = 0, pressedY_ = 0;
  Timer hiding_;
};

}  // namespace app
