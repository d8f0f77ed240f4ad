/*
 * Builds both forms of navigation once, around one stack of pages, and lets the layout decide
 * which of the two is visible. A press on a tile goes to the router; the router's new state comes
 * back to the tiles, which mark themselves, and to the shell, which hands the page of the shown
 * branch to the stack. The meeting list is synced again when the branch changes and when the
 * window becomes active.
 */
#include "ui/widgets/shell/home_shell.h"

#include "core/utils/window_activity.h"
#include "l10n/texts.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/pages.h"
#include "ui/theme/app_theme.h"
#include "ui/widgets/shell/brand_picture.h"
#include "ui/widgets/shell/nav_tile.h"
#include "ui/widgets/shell/profile_menu.h"

namespace app {

using namespace ui;

namespace {

El notificationBell() { return iconButton("notifications", texts.navNotifications, "bell", nullptr, 20).id("bell"); }

/// It leads to the list, whichever meeting was left open in its place.
El meetingsTile(NavTile::Form form) {
  const El tile =
      make<NavTile>(NavTarget{Branch::meetings, texts.dash_meetings, "calendar_month", "calendar_month-fill"}, form);
  on(tile, "clicked", [] { meetingRoomsProvider()->showList(); });
  return tile;
}

El sideRail() {
  const auto tile = [](Branch branch, const char* label, const char* icon, const char* selectedIcon) {
    return make<NavTile>(NavTarget{branch, label, icon, selectedIcon}, NavTile::Form::row);
  };
  const El hosts = tile(Branch::hostManagement, texts.hosts_title, "manage_accounts", "manage_accounts-fill");
  // Without a user the tile is hidden, just as for one who is no admin. Since the state is
  // watched, a later sign-in or change of rights shows or hides it without a new rail.
  watch(hosts, authNotifierProvider(),
        [hosts](const AuthState& auth) { hosts.visible(auth.user() && auth.user()->isAdmin()); });
  const El rail = column(4, {
                                brandPicture("hlogo.png", -1, 44).align(kStart).css("rail-logo"),
                                tile(Branch::home, texts.navHome, "home", "home-fill"),
                                meetingsTile(NavTile::Form::row),
                                tile(Branch::reports, texts.nav_reports, "bar_chart", "bar_chart"),
                                hosts,
                                tile(Branch::settings, texts.navSettings, "settings", "settings-fill"),
                                spacer(),
                                row(12, {make<ProfileMenu>(), notificationBell()}),
                            });
  // With long names or enlarged text it is wider, but the names rather take two lines than the page's room.
  return atMost(widthForText(180), rail.css("rail").size(220, -1)).expand(false);
}

El bottomBar() {
  const auto tile = [](NavTarget target, std::set<Branch> alsoFor = {}) {
    return make<NavTile>(std::move(target), NavTile::Form::column, std::move(alsoFor)).expand();
  };
  // Reports, settings and host management have no tile of their own here, so home is marked for
  // them. The last tile leads to the profile branch, under the caption of the settings.
  const El bar = row(0, {
                            tile({Branch::home, texts.navHome, "home", "home-fill"},
                                 {Branch::reports, Branch::settings, Branch::hostManagement}),
                            meetingsTile(NavTile::Form::column).expand(),
                            tile({Branch::profile, texts.navSettings, "settings", "settings-fill"}),
                        });
  // Equal shares whatever the length of the captions: with 360 of room, each of the three tiles
  // gets 120.
  gtk_box_set_homogeneous(bar.as<GtkBox>(), TRUE);
  return bar.css("bottom-bar");
}

}  // namespace

HomeShell::HomeShell() {
  const El rail = sideRail(), bar = bottomBar();
  setRoot(row(0, {rail, column(0, {pages_->root(), bar}).expand(true, true)}).css("page"));
  // The two handles are captured by value, because the layout can change long after the
  // constructor's locals are gone.
  followLayout(root(), [=](bool wide) {
    rail.visible(wide);
    bar.visible(!wide);
  });
  watch(root(), appRouterProvider(), [this](const Navigation& pages) { showPage(pages); });
  // Others plan and cancel meetings too.
  watch(root(), appRouterProvider(), &Navigation::branch, [this](const auto&) { meetings_->sync(); });
  watch(root(), windowActiveProvider(), [this](bool active) {
    if (active) meetings_->sync();
  });
}

void HomeShell::showPage(const Navigation& pages) {
  // With no branch to show, the stack stays as it is.
  if (!pages.branch) return;
  // The ids of the pages in all branches, not just the shown one, so that the stack can tell which
  // are still open.
  std::set<int> open;
  for (const auto& page : pages.branches) {
    if (page) open.insert(page->id);
  }
  // A branch's number is its index in `branches`, so the order of the two must agree, and the
  // shown branch must hold a page.
  const OpenPage& shown = *pages.branches[int(*pages.branch)];
  // The builder refers to `shown` by reference, so it is valid only during this call.
  pages_->show(shown.id, open, [&] { return buildPage(shown); });
}

}  // namespace app
