// What one can do with somebody in the meeting: the menu on their tile, and what its choices do.
#pragma once

#include "providers/room/participant_actions.h"
#include "ui/widgets/common/common.h"

namespace app {

/// The rules' facts as they are now.
ParticipantActionFacts participantActionFacts();

const char* labelOf(ParticipantAction action);

/// Asks the user for their new name, apart from any tile.
void changeDisplayName(GtkWidget* context);

/// Goes on when `owner` does, unless it is about the user's own devices: who is removed takes their tile along.
void carryOut(ParticipantAction action, const media::ParticipantPtr& target, ui::Component& owner);

/// `target` is asked for whenever the menu opens. It belongs to a part of `owner`.
ui::El participantMenuButton(ui::Component& owner, std::function<media::ParticipantPtr()> target,
                             const char* css = "tile-menu");

}  // namespace app
