#include "providers/app_router.h"

#include <algorithm>

#include "toolkit/widgets/layers.h"

namespace app {

namespace {

constexpr const char* kHome = "/home";

Navigation at(const RouteMatch& route) {
  Navigation start;
  start.go(route);
  return start;
}

/// Whether the change closes a page of this name.
bool closes(const char* name, const Navigation& before, const Navigation& after) {
  return std::ranges::any_of(before.stack, [&](const OpenPage& page) {
    return page.route.name() == name && std::ranges::find(after.stack, page) == after.stack.end();
  });
}

/// A form is a page of its own, or a dialog that goes with the page below.
bool closesForm(const Navigation& before, const Navigation& after) {
  const bool isPage =
      std::ranges::any_of(before.stack, [](const OpenPage& page) { return page.route.name() == "createMeeting"; });
  return isPage ? closes("createMeeting", before, after) : before.top() != after.top();
}

}  // namespace

AppRouter::AppRouter() : StateNotifier(at(*matchRoute("/"))) {
  // Not at once: the page that has signed the user in may know a better place than the guard.
  authChanges_ = auth_->listen(
      [this](const AuthState&) { refreshSoon_.start(std::chrono::milliseconds(0), [this] { refresh(); }); });
}

GuardState AppRouter::guardState() const {
  GuardState guard = guardStateOf(auth_->state());
  guard.windowWidth = ui::windowSize()->state().width;
  guard.pendingMeeting = pendingMeeting_->state();
  guard.leftMeetings = reentryGuard_->state();
  return guard;
}

RouteMatch AppRouter::resolve(const std::string& location) const {
  const GuardState guard = guardState();
  const auto route = matchRoute(resolveLocation(location, guard));
  return route ? *route : *matchRoute(resolveLocation(kHome, guard));
}

void AppRouter::go(const std::string& location, PageExtra extra) {
  const RouteMatch route = resolve(location);
  spawn(navigate([=](Navigation& pages) { pages.go(route, extra); }));
}

void AppRouter::push(const std::string& location, PageExtra extra) {
  const RouteMatch route = resolve(location);
  spawn(navigate([=](Navigation& pages) { pages.push(route, extra); }));
}

void AppRouter::pop() {
  if (canPop()) spawn(navigate([](Navigation& pages) { pages.pop(); }));
}

void AppRouter::goBranch(Branch branch) {
  const auto& page = state().branches[int(branch)];
  if (page && state().branch != branch) return go(page->route.location, page->extra);
  go(startOf(branch).path);
}

/// Asks what the change would close. Whoever is no longer signed in has no choice about a form.
Task<bool> AppRouter::mayChange(Navigation next) {
  const Navigation before = state();
  if (closes("meetingRoom", before, next) && !co_await exitCoordinator_->mayLeave(next.location())) co_return false;
  const bool asksForm = auth_->state().user() && closesForm(before, next);
  co_return !asksForm || co_await formExitCoordinator_->mayLeave(next.location());
}

/// Applies the change, unless that closes a meeting or a form which wants to stay, or other pages have
/// been opened while it was asked.
Task<void> AppRouter::navigate(Change change) {
  Navigation next = state();
  change(next);
  const Navigation before = state();
  if (!co_await mayChange(next) || state() != before) co_return;
  set(next);
  if (state().top().route.name() == "joinMeeting") pendingMeeting_->set("");
  if (!state().top().route.route->passing) meetingOriginProvider()->set(location());
  refresh();  // what lay under a closed page may be out of reach by now
}

void AppRouter::refresh() {
  const RouteMatch route = resolve(location());
  if (route.location != location()) go(route.location);
}

std::string locationAfterMeeting() {
  if (!authNotifierProvider()->state().user()) return "/guest-join";
  return meetingOriginProvider()->state().value_or(kHome);
}

}  // namespace app
