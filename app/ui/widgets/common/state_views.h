// What a page shows while it has nothing else to show.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct ErrorStateView {
  std::string title, message, retryLabel;
  ui::Action onRetry;
  std::string icon = "error";
};
ui::El errorStateView(const ErrorStateView& parts);

ui::El loadingStateView(const std::string& title, const std::string& message);

}  // namespace app
