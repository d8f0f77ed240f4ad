// What the lists of people in the participants panel are made of.
#pragma once

#include "core/utils/unseen.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Initials, or a telephone. The same `colorOf` gives the same colour, as on the person's tile.
ui::El personAvatar(const std::string& name, const std::string& colorOf, bool isPhone = false);

/// "In the Meeting (3)"
std::string countedHeading(const std::string& heading, size_t count);

/// A list that is only a few lines high and scrolls, so that other lists have room as well.
ui::El shortList(ui::El rows);

/// Calls `moved.beginMove()` whenever the widget moves up or down, because somebody has come or knocked. A press right
/// after that was meant for the person who stood there before.
void followMoves(ui::El widget, Unseen& moved);

}  // namespace app
