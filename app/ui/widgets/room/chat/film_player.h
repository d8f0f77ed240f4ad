// Plays a film above the page, through the user's speakers.
#pragma once

#include "toolkit/widgets/element.h"

namespace app {

void showFilm(GtkWidget* context, const std::string& address);

}  // namespace app
