// The form for a meeting, with what has been entered.
#pragma once

#include "look/screens.h"

std::vector<Screen> scheduleScreens();
