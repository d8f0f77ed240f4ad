/*
 * Holds the table of routes and finds the one that a location belongs to. `matchRoute` parses the
 * location and walks down the table until a pattern fits, segment by segment. The match points
 * into the table, which lasts as long as the program, and keeps the parsed location, from which
 * `parameter` later reads by position.
 */
#include "core/router/routes.h"

#include <algorithm>

namespace app {

namespace {

// In the order in which they are tried.
constexpr Route kRoutes[] = {
    {.name = "splash", .path = "/", .forGuests = true, .passing = true},
    {.name = "landing", .path = "/landing", .forGuests = true, .passing = true},
    {.name = "download", .path = "/download", .forGuests = true},
    {.name = "login", .path = "/login", .forGuests = true, .passing = true},
    {.name = "register", .path = "/register", .forGuests = true, .passing = true},
    {.name = "forgotPassword", .path = "/forgot-password", .forGuests = true, .passing = true},
    {.name = "resetPassword", .path = "/reset-password", .forGuests = true, .passing = true},
    {.name = "acceptInvite", .path = "/accept-invite", .forGuests = true, .passing = true},
    {.name = "declineInvite", .path = "/decline-invite", .forGuests = true, .passing = true},
    {.name = "sso", .path = "/sso", .forGuests = true, .passing = true},
    {"home", "/home", Branch::home},
    {"dashboard", "/meetings", Branch::meetings},
    {"reports", "/reports", Branch::reports},
    {"planSubscription", "/plan-subscription", Branch::planSubscription},
    {"planPurchase", "/plan-subscription/purchase", Branch::planSubscription},
    {"planManage", "/plan-subscription/manage", Branch::planSubscription},
    {"paymentResult", "/plan-subscription/result", Branch::planSubscription},
    {"settings", "/settings", Branch::settings},
    {"profile", "/profile", Branch::profile},
    {"hostManagement", "/host-management", Branch::hostManagement},
    {"settingsGeneral", "/settings/general"},
    {"settingsAudioVideo", "/settings/audio-video"},
    {"editProfile", "/profile/edit"},
    {"changePassword", "/profile/change-password"},
    {"deleteAccount", "/profile/delete-account"},
    {"notifications", "/profile/notifications"},
    {"appearance", "/profile/appearance"},
    {"contacts", "/profile/contacts"},
    {"adminHome", "/admin"},
    {"adminSsoClients", "/admin/sso-clients"},
    {"adminUsers", "/admin/users"},
    {"adminAudit", "/admin/audit"},
    {"adminSettings", "/admin/settings"},
    {"personalRoom", "/personal-room"},
    // Before the next, or "create" would be an id.
    {.name = "createMeeting", .path = "/meetings/create", .passing = true},
    {"meetingDetails", "/meetings/:id"},
    {"meetingChatHistory", "/meetings/:id/chat"},
    {.name = "guestJoin", .path = "/guest-join", .forGuests = true, .passing = true},
    {.name = "recentMeetings", .path = "/recent-meetings", .forGuests = true},
    {.name = "joinMeeting", .path = "/join/:token", .forGuests = true, .passing = true},
    {.name = "preMeeting", .path = "/room/:id/preview", .forGuests = true, .passing = true},
    {.name = "meetingRoom", .path = "/room/:id", .forGuests = true, .passing = true},
    {.name = "waitingRoom", .path = "/room/:id/waiting", .forGuests = true, .passing = true},
};

// Compares lists of segments, so the query plays no part and the lengths must be equal:
// "/meetings/7/chat" fits "/meetings/:id/chat" but not "/meetings/:id". Every path in the table
// must be one that Uri::parse accepts, as its result is used directly.
bool fits(const Route& route, const Uri& uri) {
  const auto pattern = Uri::parse(route.path)->segments;
  return std::ranges::equal(pattern, uri.segments, [](const auto& wanted, const auto& segment) {
    return wanted.starts_with(':') || wanted == segment;
  });
}

}  // namespace

// Takes the branch's first entry in the table, so its start page must stand before its other
// pages: planSubscription begins with "/plan-subscription", not with the purchase page. Each
// branch needs at least one entry.
const Route& startOf(Branch branch) { return *std::ranges::find(kRoutes, std::optional(branch), &Route::branch); }

std::optional<RouteMatch> matchRoute(const std::string& location) {
  const auto uri = Uri::parse(location);
  if (!uri) return std::nullopt;
  for (const Route& route : kRoutes) {
    if (fits(route, *uri)) return RouteMatch{&route, location, *uri};
  }
  // Nothing fits, as with "/meetings/7/notes". The caller cannot tell this from a location that
  // does not parse.
  return std::nullopt;
}

// For "/room/42/preview" and "id", the pattern has ":id" at place 1, where the location has "42".
// The index holds because `fits` demanded equal lengths, so `route` and `uri` must stem from the
// same match. A name that the pattern lacks gives an empty string.
std::string RouteMatch::parameter(const std::string& name) const {
  const auto pattern = Uri::parse(route->path)->segments;
  const auto place = std::ranges::find(pattern, ":" + name);
  return place == pattern.end() ? "" : uri.segments[place - pattern.begin()];
}

}  // namespace app
