// Which page stands at which route.
#pragma once

#include "core/router/navigation.h"
#include "toolkit/widgets/ui.h"

namespace app {

ui::El buildPage(const OpenPage& page);

/// Above `context`, and gone with it. Only for the routes whose page has that form too.
void showAsDialog(GtkWidget* context, const RouteMatch& route, const PageExtra& extra);

}  // namespace app
