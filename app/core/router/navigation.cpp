/*
 * Changes which pages are open. Both `go` and `push` get their page from `open` before they alter
 * anything, since clearing first would lose the page that is to be reused. A reused page keeps its
 * id; a new one gets the next number.
 */
#include "core/router/navigation.h"

#include <algorithm>

namespace app {

/// A page that is open already, at the same location, stays.
OpenPage Navigation::open(const RouteMatch& route, PageExtra extra) {
  const auto same = [&](const OpenPage& page) { return page.route.location == route.location && page.extra == extra; };
  if (route.route->branch) {
    const auto& page = branches[int(*route.route->branch)];
    if (page && same(*page)) return *page;
  }
  const auto found = std::ranges::find_if(stack, same);
  return found != stack.end() ? *found : OpenPage{++lastId, route, std::move(extra)};
}

void Navigation::go(const RouteMatch& route, PageExtra extra) {
  OpenPage page = open(route, std::move(extra));
  stack.clear();
  branch = route.route->branch;
  if (branch) {
    branches[int(*branch)] = std::move(page);
  } else {
    branches = {};
    stack.push_back(std::move(page));
  }
}

void Navigation::push(const RouteMatch& route, PageExtra extra) {
  if (route.route->branch) return go(route, std::move(extra));
  OpenPage page = open(route, std::move(extra));
  // Pages are equal by id, so one that is already open moves to the top instead of standing there
  // twice.
  std::erase(stack, page);
  stack.push_back(std::move(page));
}

}  // namespace app
