#pragma once

#include "core/utils/window_activity.h"
#include "providers/room/ring_provider.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Shows who calls the user to a meeting, above everything in the window that holds `root`: a card in a wide
/// window, else all of it. Only an answer, or the end of the call, takes it away.
class IncomingRingOverlay : public Lifetime {
 public:
  explicit IncomingRingOverlay(GtkWidget* root);

 private:
  void show(const std::optional<IncomingRing>& ring);
  Task<void> accept();

  GtkWidget* const root_;
  const std::shared_ptr<RingNotifier> ring_ = ringProvider();
  std::function<void()> close_;
  Subscription rings_, comingBack_;
};

}  // namespace app
