// What the lists of people in the participants panel are made of.
#pragma once

#include "core/utils/unseen.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Initials, or a telephone. `colorOf`: whoever has the same has the same colour, as on their tile.
ui::El personAvatar(const std::string& name, const std::string& colorOf, bool isPhone = false);

/// "In the Meeting (3)"
std::string countedHeading(const std::string& heading, size_t count);

/// Few lines, so that other lists have room as well: it scrolls beyond them.
ui::El shortList(ui::El rows);

/// Whenever it is moved to another height, as somebody comes or knocks: then `moved` begins. Who presses something in
/// it meant whoever stood there before.
void followMoves(ui::El widget, Unseen& moved);

/// The change may take the row with the keyboard away. That stays at the same control of who stands there now, or
/// else in the panel.
void changeRows(ui::El rows, const std::function<void()>& change);

}  // namespace app
