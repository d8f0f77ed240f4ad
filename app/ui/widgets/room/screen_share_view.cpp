/*
 * Shows the screen that a participant shares, or a notice while there is no picture of it. show()
 * sets the words and the track, while the video itself reports through onShown when the two trade
 * places.
 */
#include "ui/widgets/room/screen_share_view.h"

using namespace ui;

namespace app {

ScreenShareView::ScreenShareView() {
  using Fit = VideoView::Fit;
  video_ = new VideoView(
      {.radius = 11, .fit = [this](double, double) { return prefs_->state().scaleToFit ? Fit::contain : Fit::cover; }});
  notice_ = text("").id("share-notice");
  placeholder_ = column(12, {icon("present_to_all", 64), notice_}).css("share-placeholder").align(kCenter, kCenter);
  root().css("screen-share").add({placeholder_, video_->root()});
  video_->onShown([this](bool shown) { placeholder_.visible(!shown); });
  watch(root(), prefs_, [this](const ScreenSharePrefs&) { video_->refresh(); });
}

void ScreenShareView::show(const media::Participant& sharer) {
  // Null if the sharer has no screen track; the video then gets none, just as for the user's own
  // share.
  const auto* screen = sharer.find(media::Source::screen);
  notice_.text(sharer.isLocal ? texts.room_presentingScreen : texts.room_noScreenShare);
  placeholder_.css("late", !sharer.isLocal);  // the first picture is on its way
  // The user's own would show itself in itself without end.
  video_->setTrack(screen && !sharer.isLocal ? screen->video : nullptr);
}

}  // namespace app
