// Who speaks, large, and the others beside them. Those whom the user has pinned take the stage.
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
  ParticipantGrid* pinned_ = nullptr;  // one of the two, or none
};

}  // namespace app
