// The controls of the meeting form and of the settings, in all states.
#pragma once

#include "look/screens.h"

std::vector<Screen> controlScreens();
