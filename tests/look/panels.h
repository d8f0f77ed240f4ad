// The panels beside the meeting, each with sample data.
#pragma once

#include "look/screens.h"

std::vector<Screen> panelScreens();
