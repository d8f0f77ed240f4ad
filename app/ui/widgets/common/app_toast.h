// One short message at a time, near the bottom of the window; it goes by itself.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// How far above the window's bottom toasts stand. The meeting room sets it to clear its
/// control bar, and puts it back.
inline int appToastBottomOffset = 24;

/// While set, showAppToast() does nothing: for the small picture-in-picture window.
inline bool appToastsSuppressed = false;

/// Shows the message in place of the one that is there.
void showAppToast(GtkWidget* context, const std::string& message,
                  std::chrono::milliseconds duration = std::chrono::seconds(3));
void hideAppToast();

/// At most one layer at a time, which goes by itself.
class PassingLayer {
 public:
  /// Without a duration it stays until it is hidden or replaced.
  void show(GtkWidget* context, ui::Layer layer, std::optional<std::chrono::milliseconds> duration);
  void hide();

 private:
  Timer timer_;
  std::function<void()> close_;
};

}  // namespace app
