// The meeting's whiteboard with something on it.
#pragma once

#include "look/screens.h"

std::vector<Screen> whiteboardScreens();
