// What the form for a meeting and the settings are filled in with, in all states.
#pragma once

#include "look/screens.h"

std::vector<Screen> controlScreens();
