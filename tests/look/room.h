// The meeting room with people in it.
#pragma once

#include "look/people.h"
#include "toolkit/widgets/ui.h"

struct RoomSample {
  std::vector<media::ParticipantPtr> participants;
};
ui::El room(const RoomSample& sample);

/// The first of ten people.
std::vector<media::ParticipantPtr> people(int count);
