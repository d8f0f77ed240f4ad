/*
 * Plays a video file from an address that it first asks for with the user's meeting pass. open()
 * fetches the address, makes the player and brings it to the session's position; after that,
 * show() turns the player's states into the phases of SharedPlayer and passes them on with tell().
 * Failures of both end in fail(), which gives up if there never was a picture and otherwise opens
 * the file again after a pause.
 */
#include "ui/widgets/room/shared_media/shared_file_player.h"

#include "core/utils/uri.h"
#include "data/datasources/shared_media_remote_datasource.h"
#include "providers/room/room_provider.h"
#include "providers/room/shared_media_provider.h"
#include "ui/widgets/common/common.h"

using namespace ui;
using namespace std::chrono_literals;
using std::chrono::milliseconds;

namespace app {

SharedFilePlayer::SharedFilePlayer(SharedMediaSession session, bool hasControls) : session_(std::move(session)) {
  picture_ = new VideoView({.fit = [](double, double) { return VideoView::Fit::contain; }});
  waiting_ = row(0, {spinner(40)}).css("video-waiting").align(kCenter, kCenter);
  root().add({picture_->root(), waiting_});
  if (hasControls) {
    // A seek leaves the phase as it is, so tell() would keep quiet about it without the `true`.
    bar_ = new SeekBar([this](milliseconds position) {
      seek(position);
      tell(now(), true);
    });
    toggle_ = iconButton("pause-fill", texts.common_play, "", [this] { toggle(); }).id("video-toggle");
    controls_ = row(12, {toggle_, bar_->root().expand()}).css("video-controls").align(kFill, kEnd).visible(false);
    root().add(controls_);
  }
  spawn(open());
}

Task<void> SharedFilePlayer::open() {
  const MeetingPass pass = roomNotifierProvider()->state().pass();
  const auto address = co_await sharedMediaRemoteDatasourceProvider()->playbackUrl(pass, session_.sourceId);
  const auto uri = address ? Uri::parse(*address) : std::nullopt;
  if (!uri || !uri->isWeb()) co_return fail(address ? "there is no address" : address.error().message);
  player_ = std::make_shared<media::Player>(*media_->speakers, *address);
  // The user may have muted before there was a player, and one made after a lost connection is new
  // as well.
  setMuted(muted_);
  // Somebody who comes late need not see its beginning first.
  if (const milliseconds start(session_.expectedPositionMs(nowMs())); start > 2s) player_->seek(start);
  if (session_.state == "playing") player_->play();
  changes_ = player_->listen([this](const media::PlayerState& now) { show(now); });
}

void SharedFilePlayer::show(const media::PlayerState& player) {
  using Opened = media::PlayerState::Phase;
  if (player.phase == Opened::failed) return fail(player.error);
  // Waiting holds back the news only until the first picture. Later it is passed on, so that
  // SharedMediaView::follow() has more patience with a slow seek.
  if (player.phase == Opened::opening || (now().phase == Phase::opening && player.waiting)) return;
  hasOpened_ = true;
  picture_->setTrack(player_->picture());
  waiting_.visible(false);
  if (controls_) {
    controls_.visible(true);
    bar_->show(player.position, player.length);
    setChecked(toggle_.icon(player.playing ? "pause-fill" : "play_arrow-fill"), player.playing);
  }
  // The end goes before the player's `playing`, whatever that says then.
  const Phase phase = player.phase == Opened::ended ? Phase::ended : player.playing ? Phase::playing : Phase::paused;
  tell({phase, player.position, player.waiting});
}

void SharedFilePlayer::fail(const std::string& reason) {
  g_warning("Shared media file playback failed: %s", reason.c_str());
  if (controls_) controls_.visible(false);
  waiting_.visible(true);
  if (hasOpened_) {  // so the connection was lost: it goes on where the others are by then
    // The pauses are 2, 4, 6, 8 and 10 seconds, and 10 from then on.
    pause_ = std::min(pause_ + 2s, 10s);
    again_.start(pause_, [this] { spawn(open()); });
    return tell({Phase::opening});
  }
  waiting_.clear().add(paragraph(texts.room_sharedMediaFileUnavailable).centered());
  tell({Phase::failed});
}

void SharedFilePlayer::play() {
  if (player_) player_->play();
}
void SharedFilePlayer::pause() {
  if (player_) player_->pause();
}
void SharedFilePlayer::seek(milliseconds position) {
  if (player_) player_->seek(position);
}
// This can only be pressed once show() has revealed the controls, and by then there is a player.
void SharedFilePlayer::toggle() { player_->state().playing ? player_->pause() : player_->play(); }

void SharedFilePlayer::setMuted(bool muted) {
  muted_ = muted;
  if (player_) player_->setVolume(muted ? 0 : 1);
}

}  // namespace app
