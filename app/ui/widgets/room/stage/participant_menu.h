// What one can do with somebody in the meeting: the menu on their tile, and what its choices do.
#pragma once

#include "providers/room/participant_actions.h"
#include "ui/widgets/common/common.h"

namespace app {

/// The facts, as they are now, that decide which actions there are.
ParticipantActionFacts participantActionFacts();

const char* labelOf(ParticipantAction action);

/// Asks the user for their new name, apart from any tile.
void changeDisplayName(GtkWidget* context);

/// The action goes on after `owner` has gone, as somebody's tile does when they are removed. Only those for the user's
/// own devices end with it.
void carryOut(ParticipantAction action, const media::ParticipantPtr& target, ui::Component& owner);

/// `target` is called whenever the menu opens. The button must be a part of `owner`.
ui::El participantMenuButton(ui::Component& owner, std::function<media::ParticipantPtr()> target,
                             const char* css = "tile-menu");

}  // namespace app
