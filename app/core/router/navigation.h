// Which pages are open, and how that changes. Plain values: providers/app_router.h decides when,
// and ui/widgets/shell/page_stack.h shows the pages.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "core/router/routes.h"
#include "toolkit/channel/value.h"

namespace app {

/// What a page gets from the one that opens it, beside its location.
using PageExtra = Value;

/// Keeps its id, and with it its widget, until it is closed.
struct OpenPage {
  int id = 0;
  RouteMatch route;
  PageExtra extra;

  bool operator==(const OpenPage& other) const { return id == other.id; }
};

struct Navigation {
  std::optional<Branch> branch;  ///< the one that the home shell shows, if the shell is open
  std::array<std::optional<OpenPage>, kBranchCount> branches;
  std::vector<OpenPage> stack;  ///< pages over the whole window, the visible one last
  int lastId = 0;

  bool operator==(const Navigation&) const = default;

  /// The visible page. There is one from the first `go` on.
  const OpenPage& top() const { return stack.empty() ? *branches[int(*branch)] : stack.back(); }
  std::string location() const { return top().route.location; }

  /// Closes all pages and opens this one. If it belongs to a branch, the other branches keep their pages.
  void go(const RouteMatch& route, PageExtra extra = {});
  /// Opens a page over the visible one. For a branch's page, this is the same as `go`.
  void push(const RouteMatch& route, PageExtra extra = {});
  bool canPop() const { return stack.size() + branch.has_value() > 1; }
  /// Closes the visible page.
  void pop() { stack.pop_back(); }

 private:
  OpenPage open(const RouteMatch& route, PageExtra extra);
};

}  // namespace app
