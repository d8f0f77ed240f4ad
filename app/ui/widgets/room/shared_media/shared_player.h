// What plays a shared video. SharedMediaView keeps it where it is for everybody.
#pragma once

#include "data/models/shared_media_session.h"
#include "toolkit/widgets/ui.h"

namespace app {

class SharedPlayer : public ui::Custom {
 public:
  enum class Phase { opening, playing, paused, ended, failed };
  struct Now {
    Phase phase = Phase::opening;
    std::chrono::milliseconds position{};
    bool isWaiting = false;  // on its way to another position, or for the network
  };
  const Now& now() const { return now_; }
  /// Called when it plays, pauses, ends or fails, and when its user has moved it.
  std::function<void(bool moved)> onChange = [](bool) {};
  /// Called before `onChange` when the video is paused while it loads.
  std::function<void()> onPausedLoading = [] {};

  virtual void play() = 0;
  virtual void pause() = 0;
  virtual void seek(std::chrono::milliseconds position) = 0;
  virtual void setMuted(bool muted) = 0;
  /// Passes on the latest news of the video, for a player that needs it.
  virtual void follow(const SharedMediaSession&) {}

 protected:
  /// The picture fits any room.
  ui::Size minimum() const override { return {}; }
  void tell(Now now, bool moved = false) {
    const bool isNews = moved || now.phase != now_.phase;
    now_ = now;
    if (isNews) onChange(moved);
  }

 private:
  Now now_;
};

}  // namespace app
