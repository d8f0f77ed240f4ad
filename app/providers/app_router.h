// Takes the user from page to page: appRouterProvider()->go("/home").
#pragma once

#include <string>

#include "core/router/navigation.h"
#include "core/router/redirect.h"
#include "providers/auth/auth_provider.h"
#include "providers/auth/pending_join_provider.h"
#include "providers/room/room_leave.h"
#include "toolkit/state/provider.h"

namespace app {

/// Every navigation passes the guard, and so does the current location whenever the user signs in
/// or out. A meeting is asked before it is left, so a navigation away from one may come later or
/// never.
class AppRouter : public StateNotifier<Navigation> {
 public:
  AppRouter();

  std::string location() const { return state().location(); }

  /// Leaves the open pages for this one.
  void go(const std::string& location, PageExtra extra = {});
  /// Opens a page over the visible one, to come back from with `pop`.
  void push(const std::string& location, PageExtra extra = {});
  bool canPop() const { return state().canPop(); }
  void pop();
  /// Goes back, or to `location` when there is nothing to go back to.
  void popOrGo(const std::string& location) { canPop() ? pop() : go(location); }
  /// Shows a branch of the home shell as it was left. The visible branch returns to its first page.
  void goBranch(Branch branch);

 private:
  using Change = std::function<void(Navigation&)>;

  GuardState guardState() const;
  RouteMatch resolve(const std::string& location) const;
  Task<void> navigate(Change change);
  Task<bool> mayChange(Navigation next);
  void refresh();

  std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  std::shared_ptr<ValueNotifier<std::string>> pendingMeeting_ = pendingJoinMeetingIdProvider();
  std::shared_ptr<RoomReentryGuard> reentryGuard_ = roomReentryGuardProvider();
  std::shared_ptr<RoomExitCoordinator> exitCoordinator_ = roomExitCoordinatorProvider();
  std::shared_ptr<RoomExitCoordinator> formExitCoordinator_ = formExitCoordinatorProvider();
  Timer refreshSoon_;
  Subscription authChanges_;
};

inline Provider<AppRouter> appRouterProvider{Keep::always};

/// Where the user came from before joining.
std::string locationAfterMeeting();

}  // namespace app
