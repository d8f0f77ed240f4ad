// One short message at a time, near the bottom of the window; it goes by itself.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// How far above the window's bottom toasts appear while this page is open, so that they cover nothing there.
void setToastsAbove(ui::El page, int distance);
constexpr int kNoToasts = -1;  // as a distance: they aren't shown, as in a tiny window

/// Shows the message in place of the one that is there.
void showAppToast(GtkWidget* context, const std::string& message,
                  std::chrono::milliseconds duration = std::chrono::seconds(3));
/// Its time begins only once somebody looks at the window.
void showAppToastUntilSeen(GtkWidget* context, const std::string& message);
void hideAppToast();
/// Whether there is one that hasn't been read yet.
bool isAppToastShown();

/// Shows at most one layer at a time, which goes by itself.
class PassingLayer {
 public:
  /// Without a duration it stays until it is hidden or replaced.
  void show(GtkWidget* context, ui::Layer layer, std::optional<std::chrono::milliseconds> duration);
  void hide();
  bool isShown() const { return close_ != nullptr; }

 private:
  Timer timer_;
  std::function<void()> close_;
};

}  // namespace app
