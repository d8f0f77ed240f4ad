/*
 * A tile doesn't mark itself when pressed: it sends the router to its branch, and the router's
 * state then decides which tiles are marked, so they also follow navigation that began elsewhere.
 */
#include "ui/widgets/shell/nav_tile.h"

namespace app {

NavTile::NavTile(NavTarget target, Form form, std::set<Branch> alsoFor)
    : target_(std::move(target)), alsoFor_(std::move(alsoFor)), icon_(ui::icon(target_.icon, 20)) {
  const ui::El content = form == Form::row ? ui::row(12, {icon_, ui::paragraph(target_.label)})
                                           : ui::column(2, {icon_, ui::text(target_.label).align(ui::kCenter)});
  setRoot(ui::pressable(content, target_.label, "nav-tile", [this] { router_->goBranch(target_.branch); })
              .role(ATK_ROLE_PAGE_TAB)
              .id(startOf(target_.branch).name));
  ui::watch(root(), router_, [this](const Navigation& pages) { showSelection(pages.branch); });
}

void NavTile::showSelection(std::optional<Branch> shown) {
  // With home as target and reports in `alsoFor_`, both branches mark the tile; no shown branch
  // marks none.
  const bool selected = shown && (shown == target_.branch || alsoFor_.contains(*shown));
  setChecked(root(), selected);
  icon_.icon(selected ? target_.selectedIcon : target_.icon);
}

}  // namespace app
