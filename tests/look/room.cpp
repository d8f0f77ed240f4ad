#include "look/room.h"

#include "ui/widgets/room/participant_grid.h"

using namespace app;

static const std::vector<Person> kPeople = {
    {.name = "Amara Okafor", .muted = true},
    {.name = "Lucas Meyer", .speaking = true},
    {.name = "Sofía Herrera"},
    {.name = "Kenji Watanabe", .muted = true},
    {.name = "Ingrid Solberg", .camera = false, .muted = true},
    {.name = "Omar Haddad"},
    {.name = "Bartholomew Featherstonehaugh-Cholmondeley of the Northern Office", .muted = true},
    {.name = "Nadia Petrova", .camera = false},
    {.name = "Tomás Silva"},
    {.name = "Grace Lee", .muted = true},
};

ui::El room(const RoomSample& sample) {
  auto* grid = new ParticipantGrid;
  RoomScene scene;
  scene.everybody = sample.participants;
  scene.participants = scene.everybody;
  grid->show(scene);
  return ui::column(0, {grid->root().expand(true, true)}).css("room");
}

std::vector<media::ParticipantPtr> people(int count) { return meeting({kPeople.begin(), kPeople.begin() + count}); }
