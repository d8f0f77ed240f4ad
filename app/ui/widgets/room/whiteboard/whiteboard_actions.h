// What hosts do with the meeting's whiteboard, from wherever they ask for it. Each ends with its owner, on which it
// asks and says why something can't be done.
#pragma once

#include "providers/whiteboard/whiteboard_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Opens the board, or closes the open one.
Task<void> toggleWhiteboard(const ui::Component& owner, std::string meetingId);
Task<void> closeWhiteboardAfterAsking(const ui::Component& owner, std::string meetingId);
Task<void> clearWhiteboard(const ui::Component& owner, std::string meetingId);
Task<void> clearParticipantInk(const ui::Component& owner, std::string meetingId);
/// Lets everybody draw, or only hosts.
Task<void> toggleWhoMayDraw(const ui::Component& owner, std::string meetingId);

}  // namespace app
