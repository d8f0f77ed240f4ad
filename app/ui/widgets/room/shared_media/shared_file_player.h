// A shared video that somebody has uploaded.
#pragma once

#include "media/playout/player.h"
#include "providers/devices/local_media_provider.h"
#include "ui/widgets/common/seek_bar.h"
#include "ui/widgets/room/shared_media/shared_player.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class SharedFilePlayer : public SharedPlayer {
 public:
  /// With controls, the user can move it to another position.
  SharedFilePlayer(SharedMediaSession session, bool hasControls);

  void play() override;
  void pause() override;
  void seek(std::chrono::milliseconds position) override;
  void setMuted(bool muted) override;
  void follow(const SharedMediaSession& session) override { session_ = session; }

 private:
  Task<void> open();
  void show(const media::PlayerState& player);
  void fail(const std::string& reason);
  void toggle();

  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();
  SharedMediaSession session_;
  std::shared_ptr<media::Player> player_;
  bool muted_ = false, hasOpened_ = false;
  VideoView* picture_;
  SeekBar* bar_ = nullptr;
  ui::El waiting_, toggle_, controls_;
  Subscription changes_;
  std::chrono::seconds pause_{};  // before it was opened again the last time
  Timer again_;
};

}  // namespace app
