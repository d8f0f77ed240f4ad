#include "core/router/redirect.h"

#include <algorithm>

#include "core/utils/uri.h"

namespace app {

namespace {

constexpr int kNarrowWindow = 900;
constexpr int kMaxRedirects = 5;

bool isPublic(const std::string& path) {
  static const std::set<std::string> paths = {"/",
                                              "/landing",
                                              "/login",
                                              "/register",
                                              "/forgot-password",
                                              "/reset-password",
                                              "/accept-invite",
                                              "/decline-invite",
                                              "/download",
                                              "/sso",
                                              "/guest-join",
                                              "/recent-meetings"};
  return paths.contains(path);
}

}  // namespace

std::optional<std::string> redirect(const std::string& path, const GuardState& state) {
  const bool open = isPublic(path) || path.starts_with("/join") || path.starts_with("/room/");
  if (state.signedIn && path == "/host-management" && !state.administrator) return "/home";
  // The desktop client has neither the plan pages nor the administration console.
  if (path.starts_with("/plan-subscription") || path.starts_with("/admin")) return "/home";
  if (state.loading && !open) return "/";
  if (path == "/landing" && state.windowWidth > 0 && state.windowWidth < kNarrowWindow) return "/login";
  if (!state.signedIn && !open) return "/login";
  if (state.signedIn && (path == "/landing" || path == "/login" || path == "/register")) {
    return state.pendingMeeting.empty() ? "/home" : "/join/" + encodeUriComponent(state.pendingMeeting);
  }
  if (state.signedIn && state.mustSetPassword && !open && path != "/profile/change-password") {
    return "/profile/change-password";
  }
  const auto uri = Uri::parse(path);
  if (uri && uri->segments.size() >= 2 && uri->segments[0] == "room" && state.leftMeetings.contains(uri->segments[1])) {
    return "/join/" + encodeUriComponent(uri->segments[1]) + "?rejoin=1";
  }
  return std::nullopt;
}

std::string resolveLocation(std::string location, const GuardState& state) {
  for (int i = 0; i < kMaxRedirects; ++i) {
    const auto next = redirect(location.substr(0, location.find('?')), state);
    if (!next) break;
    location = *next;
  }
  return location;
}

}  // namespace app
