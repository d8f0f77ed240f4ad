#include "ui/widgets/shell/nav_tile.h"

namespace app {

NavTile::NavTile(NavTarget target, Form form, std::set<Branch> alsoFor)
    : target_(std::move(target)), alsoFor_(std::move(alsoFor)), icon_(ui::icon(target_.icon, 20)) {
  const ui::El name = ui::text(target_.label);
  const ui::El content = form == Form::row ? ui::row(12, {icon_, name})
                                           : ui::column(2, {icon_, name.align(ui::kCenter)});
  // A toggle button, because screen readers then say which one is on.
  const ui::El tile = gtk_toggle_button_new();
  setRoot(tile.add(content).label(target_.label).css("nav-tile").id(startOf(target_.branch).name));
  ui::on(tile, "clicked", [this] {
    if (changing_) return;
    router_->goBranch(target_.branch);
    showSelection();  // the click has turned it over
  });
  ui::watch(tile, router_, [this](const Navigation&) { showSelection(); });
}

void NavTile::showSelection() {
  const auto shown = router_->state().branch;
  const bool selected = shown && (shown == target_.branch || alsoFor_.contains(*shown));
  changing_ = true;
  gtk_toggle_button_set_active(root().as<GtkToggleButton>(), selected);
  changing_ = false;
  icon_.icon(selected ? target_.selectedIcon : target_.icon);
}

}  // namespace app
