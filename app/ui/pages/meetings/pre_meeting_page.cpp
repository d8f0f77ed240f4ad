/*
 * Pushes a meeting's lobby onto the router and first allows the user back into that room; if its
 * lobby is already open, it does nothing.
 */
#include "ui/pages/meetings/pre_meeting_page.h"

#include "core/utils/uri.h"
#include "providers/app_router.h"

namespace app {

void openPreMeeting(const std::string& meetingId, bool starting, PageExtra typed) {
  const auto router = appRouterProvider();
  const std::string lobby = "/room/" + encodeUriComponent(meetingId) + "/preview";
  // Only the beginning is compared, so a lobby opened with "?starting=1" counts too.
  if (router->location().starts_with(lobby)) return;
  roomReentryGuardProvider()->allowRejoin(meetingId);
  router->push(lobby + (starting ? "?starting=1" : ""), std::move(typed));
}

}  // namespace app
