// The shared video itself, for everybody in the same place.
#pragma once

#include "providers/room/shared_media_provider.h"
#include "ui/widgets/room/shared_player.h"

namespace app {

/// Whoever controls it tells the others where it is; for all others it follows. As long as this lives, one
/// player plays, seen or not.
class SharedMediaView : public ui::Custom {
 public:
  explicit SharedMediaView(std::string meetingId);

 protected:
  ui::Size minimum() const override { return {}; }

 private:
  void show(const SharedMediaState& media);
  void open(const SharedMediaState& media);
  void onChange(bool moved);
  void follow();
  void report();
  void tick();
  void toggleMute();

  const std::string meetingId_;
  const std::shared_ptr<SharedMediaController> media_ = sharedMediaNotifierProvider(meetingId_);
  std::string shown_;  // which video, and in which role
  SharedPlayer* player_ = nullptr;
  bool isOpen_ = false, hasPlayed_ = false, muted_ = false;
  ui::El stage_, viewerBar_, mute_;
  Timer ticking_;
};

}  // namespace app
