/*
 * Checks a path against a chain of conditions, of which the first that holds decides, so their
 * order matters. `resolveLocation` applies the chain to its own results until nothing objects or
 * the limit is reached.
 */
#include "core/router/redirect.h"

#include "core/router/routes.h"

namespace app {

constexpr int kNarrowWindow = 900;
constexpr int kMaxRedirects = 5;

std::optional<std::string> redirect(const std::string& path, const GuardState& state) {
  const auto asked = matchRoute(path);
  const bool open = asked && asked->route->forGuests;
  if (state.signedIn && path == "/host-management" && !state.administrator) return "/home";
  // The desktop client has neither the plan pages nor the administration console.
  if (path.starts_with("/plan-subscription") || path.starts_with("/admin")) return "/home";
  // Stands before the checks of `signedIn`, which means nothing yet while loading.
  if (state.loading && !open) return "/";
  if (path == "/landing" && state.windowWidth > 0 && state.windowWidth < kNarrowWindow) return "/login";
  if (!state.signedIn && !open) return "/login";
  if (state.signedIn && (path == "/landing" || path == "/login" || path == "/register")) {
    return state.pendingMeeting.empty() ? "/home" : "/join/" + encodeUriComponent(state.pendingMeeting);
  }
  if (state.signedIn && state.mustSetPassword && !open && path != "/profile/change-password") {
    return "/profile/change-password";
  }
  // Covers the preview and waiting pages of the room too. The answer is no longer under "/room/",
  // so this condition cannot hold again.
  if (asked && path.starts_with("/room/") && state.leftMeetings.contains(asked->parameter("id"))) {
    return "/join/" + encodeUriComponent(asked->parameter("id")) + "?rejoin=1";
  }
  return std::nullopt;
}

std::string resolveLocation(std::string location, const GuardState& state) {
  for (int i = 0; i < kMaxRedirects; ++i) {
    // The guard sees no query, but a location that passes keeps its own.
    const auto next = redirect(location.substr(0, location.find('?')), state);
    if (!next) break;
    location = *next;
  }
  return location;
}

}  // namespace app
