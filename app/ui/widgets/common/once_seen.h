// For messages that mustn't be missed by somebody who is looking elsewhere.
#pragma once

#include "core/utils/window_activity.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Calls `then` once somebody has looked at the window for so long, if the widget is still there.
inline void onceSeen(ui::El widget, std::chrono::milliseconds time, std::function<void()> then) {
  const auto timer = std::make_shared<Timer>();
  ui::watch(widget, windowActiveProvider(),
            [=](bool isLooking) { isLooking ? timer->start(time, then) : timer->stop(); });
}

}  // namespace app
