#include "ui/widgets/room/shared_media/shared_media_view.h"

#include "ui/widgets/common/common.h"
#include "ui/widgets/room/shared_media/shared_file_player.h"
#include "ui/widgets/room/shared_media/shared_youtube_player.h"
#include "ui/widgets/shell/fullscreen_mode.h"

using namespace ui;
using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace app {

using Phase = SharedPlayer::Phase;

SharedMediaView::SharedMediaView(const std::string& meetingId, std::shared_ptr<ValueNotifier<bool>> muted)
    : media_(sharedMediaNotifierProvider(meetingId)) {
  const SharedMediaSession session = media_->state().session.value_or(SharedMediaSession());
  if (session.provider == "youtube")
    player_ = new SharedYoutubePlayer(session, controls_, muted->state());
  else
    player_ = new SharedFilePlayer(session, controls_);
  player_->onChange = [this](bool moved) { onChange(moved); };
  player_->onPausedLoading = [this] { pauseBeforePlaying(); };
  watch(root(), fullscreenModeProvider(), [this](bool isFull) {
    clipRadius = isFull ? 0 : 12;
    gtk_widget_queue_draw(root());
  });
  root().css("shared-media").id("shared-video").add(player_->root().expand(true, true));
  if (!controls_) {
    const El mute =
        iconButton("volume_up-fill", texts.room_sharedMediaMute, "", [muted] { muted->set(!muted->state()); }, 18);
    viewerBar_ = row(8, {text(texts.room_sharedMediaHostControls, "video-note"), mute.id("video-mute")});
    root().add(viewerBar_.css("viewer-bar").align(kStart, kEnd).visible(!hasFailed()));
    watch(root(), muted, [this, mute](bool isMuted) {
      mute.icon(isMuted ? "volume_off-fill" : "volume_up-fill");
      setChecked(mute.tooltip(isMuted ? texts.room_sharedMediaUnmute : texts.room_sharedMediaMute), isMuted);
      player_->setMuted(isMuted);
    });
  }
  watch(root(), media_, [this](const SharedMediaState& media) {
    if (!media.session) return;  // it is about to go
    player_->follow(*media.session);
    if (!controls_) follow();
  });
  tick();
}

void SharedMediaView::onChange(bool moved) {
  const Phase phase = player_->now().phase;
  if (phase == Phase::failed && viewerBar_) viewerBar_.visible(false);  // there is nothing to mute
  if (phase == Phase::opening) isOpen_ = false;                         // again, after its connection was lost
  if (phase == Phase::opening || phase == Phase::failed) return;
  // Nobody has paused a video that nobody sees: a web view does that when its sound is off, and catches up later.
  if (controls_ && phase == Phase::paused && !gtk_widget_get_mapped(root())) {
    isOpen_ = false;
    return;
  }
  hasPlayed_ |= moved || phase == Phase::playing;
  const bool isFirst = !std::exchange(isOpen_, true);
  isFirst || !controls_ ? follow() : report();
}

/// The video stops where the others are, because the controller's own player has no position yet.
void SharedMediaView::pauseBeforePlaying() {
  const auto& session = media_->state().session;
  if (!controls_ || hasPlayed_ || !gtk_widget_get_mapped(root()) || !session || session->state != "playing") return;
  isOpen_ = true;
  media_->publishState(milliseconds(session->expectedPositionMs(nowMs())), "paused");
}

/// Brings the player to where the video is for all.
void SharedMediaView::follow() {
  constexpr milliseconds kTolerance = 1500ms, kPatience = 30s;
  const auto& session = media_->state().session;
  const auto [phase, position, isWaiting] = player_->now();
  if (!session || phase == Phase::opening || phase == Phase::failed) return;
  const milliseconds expected(session->expectedPositionMs(nowMs()));
  // A player whose film ends a moment early must not begin it anew.
  if (phase == Phase::ended && expected > position - kTolerance) return;
  // Over a slow line it takes a while to get there. Sent anew meanwhile, it would never play. Only if the controller
  // has gone far away since, there is nothing to wait for.
  if (abs(expected - position) > (isWaiting ? kPatience : kTolerance)) player_->seek(expected);
  if (session->state == "playing" && phase != Phase::playing) player_->play();
  if (session->state == "paused" && phase == Phase::playing) player_->pause();
}

void SharedMediaView::report() {
  const auto [phase, position, isWaiting] = player_->now();
  // A player that doesn't play would take everybody back to the start.
  if (!isOpen_ || !hasPlayed_ || phase == Phase::opening || phase == Phase::failed) return;
  media_->publishState(position, phase == Phase::playing ? "playing" : phase == Phase::paused ? "paused" : "ended");
}

void SharedMediaView::tick() {
  ticking_.start(controls_ ? 5s : 2s, [this] {
    controls_ ? report() : follow();
    tick();
  });
}

}  // namespace app
