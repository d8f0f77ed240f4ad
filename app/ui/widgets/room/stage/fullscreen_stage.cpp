/*
 * Lays fading controls over the content and tells presses apart. A double press toggles full
 * screen, while a tap in full screen shows or hides the controls. onPress() leaves the place and
 * kind of the press for onRelease() to judge. Each change of mode shows the controls, and in full
 * screen a timer hides them again.
 */
#include "ui/widgets/room/stage/fullscreen_stage.h"

#include <cmath>

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

/// Somebody who presses "Mute" twice doesn't mean the picture.
static bool isOnControl(GdkEvent* event) {
  GtkWidget* pressed = gtk_get_event_widget(event);
  // The search begins with the pressed widget itself, so it finds a button as well as an icon
  // inside one.
  return gtk_widget_get_ancestor(pressed, GTK_TYPE_BUTTON) || gtk_widget_get_ancestor(pressed, GTK_TYPE_RANGE);
}

El fullscreenButton(const char* classes) {
  const auto mode = fullscreenModeProvider();
  const El button = iconButton("fullscreen", texts.room_fullscreenHint, classes, [mode] { mode->toggle(); }, 20);
  watch(button, mode, [button](bool isFull) {
    const char* name = isFull ? texts.room_exitFullscreen : texts.room_fullscreenHint;
    button.icon(isFull ? "fullscreen_exit" : "fullscreen").label(name).tooltip(name);
  });
  return button.id("fullscreen");
}

FullscreenStage::FullscreenStage(El content, El above, El below) {
  // Either part may be null and then gets no revealer, so controls_ holds none, one or two.
  for (const auto& [part, edge] : {std::pair(above, kStart), std::pair(below, kEnd)}) {
    if (!part) continue;
    const El fading = controls_.emplace_back(gtk_revealer_new()).add(part).align(kFill, edge);
    gtk_widget_add_events(fading, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK);  // to pass them on
    gtk_revealer_set_transition_type(fading.as<GtkRevealer>(), GTK_REVEALER_TRANSITION_TYPE_CROSSFADE);
    gtk_revealer_set_transition_duration(fading.as<GtkRevealer>(), 250);
  }
  auto* layers = new Custom;
  layers->root().add(content.expand(true, true)).add(controls_);
  const El events = gtk_event_box_new();
  gtk_event_box_set_visible_window(events.as<GtkEventBox>(), FALSE);
  setRoot(events.add(layers->root()));
  // True ends the event here, false lets it travel on. Presses on a control are thus neither
  // judged nor held back.
  onEvent(root(), "button-press-event",
          [this](GdkEvent* event) { return !isOnControl(event) && onPress(event->button); });
  onEvent(root(), "button-release-event",
          [this](GdkEvent* event) { return !isOnControl(event) && onRelease(event->button); });
  watch(root(), mode_, [this](bool) { showControls(true); });
}

bool FullscreenStage::onPress(const GdkEventButton& press) {
  // Positions on the screen stay comparable even if press and release arrive relative to different
  // windows.
  pressedX_ = press.x_root, pressedY_ = press.y_root;
  isDoublePress_ = isDoubleClick(press);
  if (isDoublePress_) mode_->toggle();
  return isDoublePress_;
}

/// A tap shows or hides the controls, unless it has dragged the picture.
bool FullscreenStage::onRelease(const GdkEventButton& release) {
  // The flag lasts until the next press, so the release that ends a double press is no tap. Moving
  // 3 pixels across and 4 down makes exactly 5, which already counts as dragging.
  const bool isTap = !isDoublePress_ && std::hypot(release.x_root - pressedX_, release.y_root - pressedY_) < 5;
  if (isTap && mode_->state()) showControls(!areShown_);
  return false;
}

void FullscreenStage::showControls(bool visible) {
  areShown_ = visible;
  for (const El fading : controls_) gtk_revealer_set_reveal_child(fading.as<GtkRevealer>(), visible);
  // An earlier countdown must not hide controls that were just shown. Outside full screen none is
  // started, so they stay.
  hiding_.stop();
  if (visible && mode_->state()) hiding_.start(std::chrono::seconds(3), [this] { showControls(false); });
}

}  // namespace app
