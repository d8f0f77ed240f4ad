/*
 * Shows the video of a shared screen, or a notice in its place until a picture is there. Gestures
 * come from another widget, given to `zoomWith`, and end in calls to the video view that zoom and
 * move the picture. The preferences and fullscreen mode change how it is drawn, not which track it
 * has.
 */
#include "ui/widgets/room/screen_share/screen_share_view.h"

#include <cmath>

#include "ui/widgets/common/pinch.h"
#include "ui/widgets/room/stage/participant_tile.h"
#include "ui/widgets/shell/fullscreen_mode.h"

using namespace ui;

namespace app {

ScreenShareView::ScreenShareView() {
  using Fit = VideoView::Fit;
  // The fit is a function that reads the preference when asked, so a changed preference needs only
  // the `refresh` below.
  video_ =
      new VideoView({.fit = [this](double, double) { return prefs_->state().scaleToFit ? Fit::contain : Fit::cover; }});
  notice_ = text("").id("share-notice");
  placeholder_ = column(12, {icon("present_to_all", 64), notice_}).css("share-placeholder").align(kCenter, kCenter);
  root().css("screen-share").add({placeholder_, video_->root()});
  video_->onShown([this](bool shown) { placeholder_.visible(!shown); });
  watch(root(), fullscreenModeProvider(), [this](bool isFull) { video_->setRadius(isFull ? 0 : 11); });
  watch(root(), prefs_, [this](const ScreenSharePrefs&) { video_->refresh(); });
}

void ScreenShareView::show(const media::Participant& sharer) {
  const auto* screen = sharer.find(media::Source::screen);
  notice_.text(sharer.isLocal                ? texts.room_presentingScreen
               : screen && screen->encrypted ? texts.room_encrypted
                                             : texts.room_waitingForScreen(displayNameOf(sharer)));
  placeholder_.css("late", !sharer.isLocal);  // the first picture is on its way
  // The user's own would show itself in itself without end.
  video_->setTrack(screen && !sharer.isLocal ? screen->video : nullptr);
}

void ScreenShareView::zoomWith(GtkWidget* events) {
  // Without these masks GTK may not deliver the wheel, or motion with the button held, to this
  // widget.
  gtk_widget_add_events(events, GDK_SCROLL_MASK | GDK_SMOOTH_SCROLL_MASK | GDK_BUTTON1_MOTION_MASK);
  onEvent(events, "scroll-event", [this](GdkEvent* event) {
    double across = 0, down = 0;
    // A plain wheel has no smooth deltas; its direction then counts as one whole step.
    if (!gdk_event_get_scroll_deltas(event, &across, &down))
      down = event->scroll.direction == GDK_SCROLL_DOWN ? 1 : event->scroll.direction == GDK_SCROLL_UP ? -1 : 0;
    // One step up gives exp(0.2), about 1.22, and one down about 0.82. Their product is 1, so
    // equal steps there and back cancel out.
    video_->zoomBy(std::exp(-down / 5), event->scroll.x, event->scroll.y);
    return true;
  });
  onEvent(events, "button-press-event", [this](GdkEvent* event) {
    // Places are taken relative to the whole screen and not to the widget, and are the start for
    // the first motion.
    draggedX_ = event->button.x_root, draggedY_ = event->button.y_root;
    isDragged_ = true;
    return false;
  });
  // The assignment is also the answer: false, as for the press.
  onEvent(events, "button-release-event", [this](GdkEvent*) { return isDragged_ = false; });
  onEvent(events, "motion-notify-event", [this](GdkEvent* event) {
    if (!isDragged_) return false;  // GTK tells of a finger's place before its press
    const auto& at = event->motion;
    // Hands on only the way since the last event: from 100 to 130 it is 30, and 130 is kept for
    // the next one.
    video_->drag(at.x_root - std::exchange(draggedX_, at.x_root), at.y_root - std::exchange(draggedY_, at.y_root));
    return true;
  });
  onPinch(events, [this](double factor, double x, double y) { video_->zoomBy(factor, x, y); });
}

}  // namespace app
