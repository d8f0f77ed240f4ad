// A film or a sound, from a file or an address. It is heard through the speakers that are given, so
// that the others in the room don't hear it, too.
//
//   player_ = std::make_shared<media::Player>(*speakers, "https://…/film.mp4");
//   watching_ = player_->listen([this](const media::PlayerState& now) { ... });
//   video_->setTrack(player_->picture());
//   player_->play();
//
// Main thread only; nothing here takes long. Letting go of it ends it, also while it is opening.
#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "media/playout/speakers.h"
#include "media/tracks.h"
#include "toolkit/state/provider.h"

typedef struct _GstMessage GstMessage;

namespace media {

class Background;

struct PlayerState {
  enum class Phase {
    opening,
    open,
    ended,   // at its end, and stands still
    failed,  // for good
  };
  Phase phase = Phase::opening;
  bool playing = false;                  // or it will, once it is open and has buffered enough
  bool waiting = true;                   // until it is open, where it was sent, or has buffered enough
  std::chrono::milliseconds position{};  // told five times a second
  std::chrono::milliseconds length{};    // 0 as long as it isn't known
  std::string error;                     // for the log
  bool operator==(const PlayerState&) const = default;
};

class Player : public app::StateNotifier<PlayerState> {
 public:
  using Headers = std::map<std::string, std::string>;

  /// `source` is the path of a file, or an address that begins with http://, https:// or data:. The request for an
  /// address carries `headers`. The player opens at once, and shows its first picture.
  Player(Speakers& speakers, const std::string& source, Headers headers = {});
  ~Player() override;

  /// Plays on, or from the beginning if it has ended.
  void play();
  void pause();
  void seek(std::chrono::milliseconds position);
  /// From 0 to 1.
  void setVolume(float volume);
  /// Begins again whenever it ends.
  void repeat(bool endlessly) { endless_ = endlessly; }

  /// Without pictures if it is only a sound.
  const std::shared_ptr<VideoTrack>& picture() const { return picture_; }

 private:
  struct Shared;
  app::Task<void> begin();
  void open();
  void onMessage(GstMessage* message);
  void onReady();
  void onLength(std::chrono::milliseconds length);
  void onEnd();
  void fail(std::string error);
  void follow();
  void jump();
  void look();
  void tellWhetherItWaits();
  void tick();
  void measure();

  const std::string uri_;
  const Headers headers_;
  const std::shared_ptr<VideoTrack> picture_;
  const std::shared_ptr<Shared> shared_;
  Tap heard_;
  std::unique_ptr<Background> pipeline_;             // null before it begins, and once it has failed
  std::optional<std::chrono::milliseconds> target_;  // where to go next
  bool busy_ = true;                                 // opening, or on its way to another position
  bool isNew_ = false;                               // just opened, and hasn't gone anywhere
  bool starved_ = false;                             // the network is slower than the film
  unsigned toldLast_ = 0;                            // the newest message about that
  bool endless_ = false;
  app::Timer ticking_, patience_;
};

}  // namespace media
