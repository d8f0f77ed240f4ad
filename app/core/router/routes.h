// Every location of the client. Which page stands at a route is said in ui/pages.cpp.
#pragma once

#include <optional>
#include <string>

#include "core/utils/uri.h"

namespace app {

/// The branches of the home shell; each keeps its page while another one is shown. Pages without a
/// branch cover the whole window.
enum class Branch { home, meetings, reports, planSubscription, settings, profile, hostManagement };
inline constexpr int kBranchCount = 7;

struct Route {
  const char* name;
  const char* path;  ///< ":id" stands for any one segment
  std::optional<Branch> branch = {};
  bool forGuests = false;  ///< also opens for those who are not signed in
  bool passing = false;    ///< leads on to another page, perhaps only once, so nobody returns here after a meeting
};

/// The page that a branch begins with.
const Route& startOf(Branch branch);

/// A location together with the route it belongs to.
struct RouteMatch {
  const Route* route = nullptr;
  std::string location;  ///< path and query, as it was asked for
  Uri uri;

  std::string name() const { return route->name; }
  /// What stands in the location for ":id" or the like.
  std::string parameter(const std::string& name) const;
  std::string query(const std::string& key) const { return uri.queryValue(key); }
};

std::optional<RouteMatch> matchRoute(const std::string& location);

}  // namespace app
