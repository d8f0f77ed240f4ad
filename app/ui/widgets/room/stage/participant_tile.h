// One person of the meeting: their picture or a coloured card, the name, and what they are doing.
#pragma once

#include "providers/auth/auth_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_scene.h"
#include "ui/widgets/room/stage/tile_reaction.h"
#include "ui/widgets/room/stage/video_view.h"

namespace app {

class ParticipantTile : public ui::Custom {
 public:
  ParticipantTile(media::ParticipantPtr participant, const RoomScene& scene);
  void show(media::ParticipantPtr participant, const RoomScene& scene);
  const media::Participant& participant() const { return *participant_; }

 protected:
  ui::Size minimum() const override { return {64, 36}; }
  void layout(const GtkAllocation& area) override;
  void draw(cairo_t* cr, ui::Size size) override;
  void drawOver(cairo_t* cr, ui::Size size) override;

 private:
  void showCard();
  void showHand();
  media::View::Fit fit(double video, double area) const;

  media::ParticipantPtr participant_;
  const std::shared_ptr<RoomViewPrefsNotifier> prefs_ = roomViewPrefsProvider();
  const std::shared_ptr<AuthNotifier> auth_ = authNotifierProvider();
  VideoView* video_;
  TileReaction* reaction_ = new TileReaction;
  ui::El card_, encrypted_, muted_, waiting_, name_, speakingMark_, speakingWord_, hand_, smallHand_, unpin_;
  bool isHandRaised_ = false, isCompact_ = false;  // compact: as in a narrow window
  ui::Animated speaking_{root(), 0};
  std::shared_ptr<cairo_surface_t> corners_;  // the frame's, as drawn for cornersSpeaking_
  double cornersSpeaking_ = 0;
};

/// The tiles of these people, in this order. People who had a tile before keep it. New ones are added to the box, and
/// those of people who have gone are destroyed.
std::vector<ParticipantTile*> showTiles(ui::El box, const std::vector<ParticipantTile*>& before,
                                        const Participants& participants, const RoomScene& scene);

/// The name under which the others know them.
std::string displayNameOf(const media::Participant& participant);

}  // namespace app
