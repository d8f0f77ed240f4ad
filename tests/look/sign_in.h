#pragma once

#include "look/screens.h"

/// Every page before the first meeting.
std::vector<Screen> signInScreens();
