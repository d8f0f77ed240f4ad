// What the room's layouts show. The page puts it together; they only draw it.
#pragma once

#include <algorithm>
#include <set>

#include "ui/widgets/room/stage/participant_visibility.h"

namespace app {

struct RoomScene {
  Participants everybody;                     // in the room, the user first
  Participants participants;                  // those whom the user wants to see
  media::ParticipantPtr sharer;               // whose screen is on stage, or null
  bool sharesMedia = false;                   // all watch a video together
  bool whiteboard = false;                    // is open, and is shown rather than a shared screen
  std::vector<std::string> pinnedIdentities;  // in the order in which they were pinned
  std::set<std::string> raisedHands;          // identities
  bool mirrored = true;                       // the user's own camera

  bool isPinned(const media::Participant& participant) const {
    return std::ranges::count(pinnedIdentities, participant.identity) > 0;
  }
  bool operator==(const RoomScene&) const = default;
};

}  // namespace app
