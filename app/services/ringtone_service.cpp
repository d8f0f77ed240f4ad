/*
 * Each start replaces the player of the one before, so there is one ringtone at most, repeated
 * until stop() drops it.
 */
#include "services/ringtone_service.h"

#include "core/utils/assets.h"

namespace app {

void RingtoneService::start(media::Speakers& speakers) {
  player_ = std::make_shared<media::Player>(speakers, assetFile("assets/sounds/ringtone.wav"));
  // Kept in a field, as listening ends with the subscription.
  failure_ = player_->listen([](const media::PlayerState& now) {
    if (!now.error.empty()) g_warning("RingtoneService: could not play the ringtone: %s", now.error.c_str());
  });
  player_->repeat(true);
  player_->play();
}

}  // namespace app
