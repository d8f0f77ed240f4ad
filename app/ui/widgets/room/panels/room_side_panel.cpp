/*
 * Builds the common frame of the panels: a head with title and buttons, a body that fills the
 * remaining height, and a footer if there is one. The free functions supply the pieces that go
 * into a body or around a docked panel.
 */
#include "ui/widgets/room/panels/room_side_panel.h"

using namespace ui;

namespace app {

/// In a sheet the panel is as high as what is in it.
static El fitToContent(El scroll) {
  gtk_scrolled_window_set_propagate_natural_height(scroll.as<GtkScrolledWindow>(), TRUE);
  return scroll;
}

RoomSidePanel::RoomSidePanel(const Parts& parts) {
  const El head = row(4).css("panel-head");
  back_ = iconButton("arrow_back", texts.room_panelBack, "", parts.onBack, 20).id("panel-back");
  // Made even without an onBack, though hidden, so that offerBack() has a button to work on.
  head.add(back_.visible(bool(parts.onBack)));
  head.add(title_.expand());
  if (parts.headerAction) head.add(parts.headerAction);
  head.add(iconButton("close", texts.commonClose, "", parts.onClose, 20).id("panel-close"));
  setRoot(column(0, {head, parts.body.expand(true, true)}).css("dark side-panel").role(ATK_ROLE_PANEL));
  if (parts.footer) root().add(parts.footer);
  // Applies only if the body itself scrolls; where the scrolling part lies deeper, panelScroll()
  // does the same for it.
  if (GTK_IS_SCROLLED_WINDOW(parts.body.operator GtkWidget*())) fitToContent(parts.body);
  setTitle(parts.title);
}

void RoomSidePanel::setTitle(const std::string& title) {
  title_.text(title);
  root().label(title);
}

El panelScroll(El content) { return fitToContent(scroll(content)); }

El dockedPanelShell(El panel) {
  auto* shell = new Custom;  // the panel must not cover the frame's corners
  shell->clipRadius = 12;
  shell->root().add(panel).css("panel-shell");
  return shell->root();
}

El roomPanelCard(El content) { return content.css("panel-card"); }
El roomPanelSectionLabel(const std::string& heading) { return text(heading, "panel-section"); }

}  // namespace app
