#include "ui/widgets/room/stage/fullscreen_stage.h"

#include <cmath>

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

/// Whoever presses "Mute" twice doesn't mean the picture.
static bool isOnControl(GdkEvent* event) {
  GtkWidget* pressed = gtk_get_event_widget(event);
  return gtk_widget_get_ancestor(pressed, GTK_TYPE_BUTTON) || gtk_widget_get_ancestor(pressed, GTK_TYPE_RANGE);
}

FullscreenStage::FullscreenStage(El content, El caption) {
  button_ = iconButton("fullscreen", texts.room_fullscreenHint, "fullscreen-button", [this] { mode_->toggle(); }, 20);
  controls_ = El(gtk_revealer_new()).add(row(8, {caption, spacer(), button_.id("fullscreen")}));
  controls_.align(kFill, kStart);
  gtk_widget_add_events(controls_, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK);  // to pass them on
  gtk_revealer_set_transition_type(controls_.as<GtkRevealer>(), GTK_REVEALER_TRANSITION_TYPE_CROSSFADE);
  gtk_revealer_set_transition_duration(controls_.as<GtkRevealer>(), 250);
  auto* layers = new Custom;
  layers->root().add({content.expand(true, true), controls_});
  const El events = gtk_event_box_new();
  gtk_event_box_set_visible_window(events.as<GtkEventBox>(), FALSE);
  setRoot(events.add(layers->root()));
  onEvent(root(), "button-press-event",
          [this](GdkEvent* event) { return !isOnControl(event) && onPress(event->button); });
  onEvent(root(), "button-release-event",
          [this](GdkEvent* event) { return !isOnControl(event) && onRelease(event->button); });
  watch(root(), mode_, [this](bool isFull) {
    const char* name = isFull ? texts.room_exitFullscreen : texts.room_fullscreenHint;
    button_.icon(isFull ? "fullscreen_exit" : "fullscreen").label(name).tooltip(name);
    showControls(true);
  });
}

bool FullscreenStage::onPress(const GdkEventButton& press) {
  pressedX_ = press.x_root, pressedY_ = press.y_root;
  if (!isDoubleClick(press)) return false;
  mode_->toggle();
  return true;
}

/// Unless the picture was dragged.
bool FullscreenStage::onRelease(const GdkEventButton& release) {
  const bool isTap = std::hypot(release.x_root - pressedX_, release.y_root - pressedY_) < 5;
  if (isTap && mode_->state()) showControls(!gtk_revealer_get_reveal_child(controls_.as<GtkRevealer>()));
  return false;
}

void FullscreenStage::showControls(bool visible) {
  gtk_revealer_set_reveal_child(controls_.as<GtkRevealer>(), visible);
  hiding_.stop();
  if (visible && mode_->state()) hiding_.start(std::chrono::seconds(3), [this] { showControls(false); });
}

}  // namespace app
