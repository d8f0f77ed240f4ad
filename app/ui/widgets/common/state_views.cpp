/*
 * Builds the two placeholders for a whole page, an error with a retry button and a wait with a
 * spinner, as one centred column that expands into the room its parent has.
 */
#include "ui/widgets/common/state_views.h"

using namespace ui;

namespace app {

static El centred(const std::vector<El>& parts) {
  return column(0, parts).css("state-view").align(kCenter, kCenter).expand(true, true);
}

El errorStateView(const ErrorStateView& parts) {
  return centred({icon(parts.icon, 48).css("error-icon"), paragraph(parts.title, "state-title").centered(),
                  paragraph(parts.message, "state-message").centered(),
                  button(parts.retryLabel, "outlined", parts.onRetry).id("retry").align(kCenter)});
}

El loadingStateView(const std::string& title, const std::string& message) {
  return centred(
      {spinner(36), paragraph(title, "state-title").centered(), paragraph(message, "state-message").centered()});
}

}  // namespace app
