// The way into a meeting: home page, joining by id, lobby.
#pragma once

#include "look/screens.h"

std::vector<Screen> meetingScreens();

/// The meetings page of somebody with this many past meetings.
ui::El meetingsPage(int pastMeetings);

/// The home page of somebody with all rights and five meetings.
ui::El fullHomePage();
