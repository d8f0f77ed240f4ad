// What one hears while somebody calls.
#pragma once

#include "media/playout/player.h"

namespace app {

/// Plays again and again until it is stopped. The last call counts.
class RingtoneService {
 public:
  void start(media::Speakers& speakers);
  void stop() { player_.reset(); }

 private:
  std::shared_ptr<media::Player> player_;
  Subscription failure_;
};
inline Provider<RingtoneService> ringtoneServiceProvider{Keep::always};

}  // namespace app
