// What hosts do with the meeting's whiteboard, from wherever they ask for it. Each ends with its owner, on which it
// asks and says why something can't be done.
#pragma once

#include "providers/whiteboard/whiteboard_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Does nothing if somebody else was faster.
Task<void> openOrCloseWhiteboard(const ui::Component& owner, std::string meetingId, bool open);
Task<void> closeWhiteboardAfterAsking(const ui::Component& owner, std::string meetingId);
Task<void> clearWhiteboard(const ui::Component& owner, std::string meetingId);
Task<void> clearParticipantInk(const ui::Component& owner, std::string meetingId);
/// Lets everybody draw, or only hosts.
void letEverybodyDraw(const ui::Component& owner, const std::string& meetingId, bool everybody);

}  // namespace app
