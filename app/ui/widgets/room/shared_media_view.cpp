/*
 * Keeps one player in step with the meeting's session. Whoever has control publishes the player's
 * position and phase; for everybody else the player is sought, started and paused to match the
 * session. Both happen when the player reports a change and again on a timer. A new video or a
 * change of role replaces the player, since it gets its controls only when it is made.
 */
#include "ui/widgets/room/shared_media_view.h"

#include "ui/widgets/common/common.h"
#include "ui/widgets/room/shared_file_player.h"
#include "ui/widgets/room/shared_youtube_player.h"

using namespace ui;
using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace app {

using Phase = SharedPlayer::Phase;

// media_ is made from meetingId_, so that field must stay declared before it.
SharedMediaView::SharedMediaView(std::string meetingId) : meetingId_(std::move(meetingId)) {
  stage_ = row(0).expand(true, true);
  mute_ = iconButton("volume_up-fill", texts.room_sharedMediaMute, "", [this] { toggleMute(); }, 18).id("video-mute");
  const El note = text(texts.room_sharedMediaHostControls, "video-note");
  viewerBar_ = row(8, {note, mute_}).css("viewer-bar").align(kStart, kEnd);
  clipRadius = 12;
  root().css("shared-media").add({stage_, viewerBar_});
  watch(root(), media_, [this](const SharedMediaState& media) { show(media); });
}

void SharedMediaView::show(const SharedMediaState& media) {
  if (!media.session) return;  // it is about to go
  const bool controls = media.isLocalController();
  viewerBar_.visible(!controls);
  // The role is part of the key: source "abc" of "youtube" gives "youtubeabc", or "youtubeabc
  // controls" for the one in control. Gaining or losing control therefore opens a new player.
  const std::string video = media.session->provider + media.session->sourceId + (controls ? " controls" : "");
  // The first session differs from the empty key and goes to open(), so player_ is set by the time
  // the lines below use it.
  if (std::exchange(shown_, video) != video) return open(media);
  player_->follow(*media.session);
  if (!controls) follow();
}

void SharedMediaView::open(const SharedMediaState& media) {
  const SharedMediaSession& session = *media.session;
  isOpen_ = hasPlayed_ = false;
  // Reset before the stage is emptied, so that it doesn't point at the old player meanwhile.
  player_ = nullptr;
  stage_.clear();
  const bool controls = media.isLocalController();
  if (session.provider == "youtube")
    player_ = new SharedYoutubePlayer(session, controls, muted_);
  else
    player_ = new SharedFilePlayer(meetingId_, session.sourceId, controls);
  player_->setMuted(muted_);
  player_->onChange = [this](bool moved) { onChange(moved); };
  stage_.add(player_->root().expand(true, true));
  viewerBar_.visible(false).visible(!controls);  // or a web view, which has a window of its own, would get its clicks
  tick();
}

void SharedMediaView::onChange(bool moved) {
  const Phase phase = player_->now().phase;
  if (phase == Phase::opening || phase == Phase::failed) return;
  hasPlayed_ |= moved || phase == Phase::playing;
  // The first report of a ready player makes even the one in control follow. Otherwise a player
  // that has just opened would publish its own start as the position for all.
  const bool isFirst = !std::exchange(isOpen_, true);
  isFirst || !media_->state().isLocalController() ? follow() : report();
}

/// Brings the player to where the video is for all.
void SharedMediaView::follow() {
  constexpr milliseconds kTolerance = 1500ms;
  const auto& session = media_->state().session;
  const auto [phase, position] = player_->now();
  if (!session || phase == Phase::opening || phase == Phase::failed) return;
  const milliseconds expected(session->expectedPositionMs(nowMs()));
  // Whose film ends a moment early must not begin it anew.
  if (phase == Phase::ended && expected > position - kTolerance) return;
  // Small differences are left alone, as each seek interrupts the video. With 61000 ms expected, a
  // player at 59800 ms is 1200 ms off and stays; one at 59000 ms is 2000 ms off and is moved.
  if (abs(expected - position) > kTolerance) player_->seek(expected);
  if (session->state == "playing" && phase != Phase::playing) player_->play();
  if (session->state == "paused" && phase == Phase::playing) player_->pause();
}

void SharedMediaView::report() {
  const auto [phase, position] = player_->now();
  // One that doesn't play would take everybody back to its start.
  if (!hasPlayed_ || phase == Phase::opening || phase == Phase::failed) return;
  // Opening and failed have returned above, so what neither plays nor is paused has ended.
  media_->publishState(position, phase == Phase::playing ? "playing" : phase == Phase::paused ? "paused" : "ended");
}

void SharedMediaView::tick() {
  const bool controls = media_->state().isLocalController();
  // The role is fixed for one wait and read again by the next tick().
  ticking_.start(controls ? 5s : 2s, [this, controls] {
    controls ? report() : follow();
    tick();
  });
}

void SharedMediaView::toggleMute() {
  muted_ = !muted_;
  // muted_ lives here rather than in the player, so that open() can hand it to the next one.
  player_->setMuted(muted_);
  mute_.icon(muted_ ? "volume_off-fill" : "volume_up-fill")
      .label(muted_ ? texts.room_sharedMediaUnmute : texts.room_sharedMediaMute)
      .tooltip(muted_ ? texts.room_sharedMediaUnmute : texts.room_sharedMediaMute);
}

}  // namespace app
