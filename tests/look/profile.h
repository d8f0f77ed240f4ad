// The user's profile, settings and contacts.
#pragma once

#include "look/screens.h"

std::vector<Screen> profileScreens();
