#include "ui/widgets/room/controls/bar_button.h"

#include "toolkit/widgets/composing.h"
#include "toolkit/widgets/fitting.h"

using namespace ui;

namespace app {

BarButton::BarButton(const char* id, Look look, Action onClick, int iconSize) : look_(std::move(look)) {
  button_ = iconButton(
                look_.icon, look_.name, "bar-button",
                [this, onClick = std::move(onClick)] {
                  if (!look_.busy || !look_.off) onClick();
                },
                iconSize)
                .id(id)
                .margin(4, 0);
  leavesWord(button_);
  // What is shown while the window is laid out is drawn before GTK has told it of its new colour. If the colour then is
  // the former again, GTK tells nothing, and the icon would keep what was drawn.
  on(button_, "map", [this] { button_.icon(look_.icon); });
  badge_ = text("").centered().css("badge").align(kEnd, kStart);
  ring_ = row(0, {spinner(14)}).css("bar-ring").align(kEnd, kEnd);
  const El overlay = gtk_overlay_new();
  setRoot(overlay.add(spaced(5, button_)).css("bar-item").align(kCenter, kCenter));
  for (const El above : {badge_, ring_}) {
    gtk_overlay_add_overlay(overlay.as<GtkOverlay>(), above);
    gtk_overlay_set_overlay_pass_through(overlay.as<GtkOverlay>(), above, TRUE);
  }
  refresh();
}

void BarButton::show(Look look) {
  if (look == look_) return;
  look_ = std::move(look);
  refresh();
}

void BarButton::refresh() {
  button_.icon(look_.icon).label(look_.name).tooltip(look_.tip.empty() ? look_.name : look_.tip);
  if (look_.on) setChecked(button_, *look_.on);
  root().css("active", look_.active).css("off", look_.off).css("dimmed", look_.dimmed).css("busy", look_.busy);
  ring_.visible(look_.busy);
  badge_.visible(look_.badge > 0).text(badgeText(look_.badge));
}

El barChevron(const char* id, const std::string& name, Action onClick) {
  return iconButton("keyboard_arrow_up", name, "bar-chevron", std::move(onClick), 16).id(id);
}

std::string badgeText(int count) { return count < 100 ? std::to_string(count) : "99+"; }

}  // namespace app
