// The person who speaks, large, with the others beside them. People whom the user has pinned take the stage instead.
#pragma once

#include "ui/widgets/room/stage/participant_grid.h"
#include "ui/widgets/room/stage/stage_layout.h"

namespace app {

class SpeakerLayout : public ui::Component {
 public:
  SpeakerLayout();
  void show(const RoomScene& scene);

 private:
  StageLayout* layout_ = new StageLayout;
  std::string speaker_;  // the latest, by sid; stays while nobody speaks
  ParticipantTile* spotlight_ = nullptr;
  ParticipantGrid* pinned_ = nullptr;  // only one of the two is there, or none
};

}  // namespace app
