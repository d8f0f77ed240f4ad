// The program's own short sounds. They come from the speakers that the others are heard through, so
// that nobody else in the meeting hears them, too.
#pragma once

#include <map>
#include <string>

#include "media/playout/speakers.h"
#include "toolkit/state/provider.h"

namespace app {

/// Each from its beginning. Without its file a sound stays silent, and only the log tells.
class UiSoundService {
 public:
  void playRecordingOn(media::Speakers& speakers) { play("assets/sounds/recording_on.wav", speakers); }
  void playHandRaise(media::Speakers& speakers) { play("assets/sounds/hand_raise.wav", speakers); }
  void playNotification(media::Speakers& speakers) { play("assets/sounds/notification.wav", speakers); }

 private:
  void play(const std::string& asset, media::Speakers& speakers);

  std::map<std::string, media::Speakers::Sound> sounds_;  // null: could not be read
};
inline Provider<UiSoundService> uiSoundServiceProvider{Keep::always};

}  // namespace app
