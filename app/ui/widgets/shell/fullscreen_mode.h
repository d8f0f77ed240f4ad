#pragma once

#include "ui/widgets/shell/desktop_pip.h"

namespace app {

/// Whether something fills the whole screen. What shows it hides all that stands around it.
class FullscreenMode : public StateNotifier<bool> {
 public:
  FullscreenMode() : StateNotifier(false) {}
  void enter() { change(true); }
  void exit() { change(false); }
  void toggle() { change(!state()); }

 private:
  void change(bool on) {
    window_->setFullscreen(on);
    set(on);
  }
  const std::shared_ptr<DesktopPip> window_ = desktopPipProvider();
};
inline Provider<FullscreenMode> fullscreenModeProvider{Keep::always};

}  // namespace app
