// The shared video itself, for everybody in the same place.
#pragma once

#include "providers/room/shared_media_provider.h"
#include "ui/widgets/room/shared_media/shared_player.h"

namespace app {

/// The client of somebody who controls the video tells the others its position; all others follow that. For as long as
/// this lives, one player plays, seen or not.
class SharedMediaView : public ui::Custom {
 public:
  /// For the video that is shared now. `muted` is for this user alone.
  SharedMediaView(const std::string& meetingId, std::shared_ptr<ValueNotifier<bool>> muted);
  bool hasFailed() const { return player_->now().phase == SharedPlayer::Phase::failed; }

 protected:
  ui::Size minimum() const override { return {}; }

 private:
  void onChange(bool moved);
  void pauseBeforePlaying();
  void follow();
  void report();
  void tick();

  const std::shared_ptr<SharedMediaController> media_;
  const bool controls_ = media_->state().isLocalController();
  SharedPlayer* player_;
  bool isOpen_ = false, hasPlayed_ = false;
  ui::El viewerBar_;
  Timer ticking_;
};

}  // namespace app
