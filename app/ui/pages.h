// Which page stands at which route.
#pragma once

#include "core/router/navigation.h"
#include "toolkit/widgets/ui.h"

namespace app {

ui::El buildPage(const OpenPage& page);

/// Shows the route's page as a dialog above `context`, and closes it with that. Only for pages that can be dialogs.
void showAsDialog(GtkWidget* context, const RouteMatch& route, const PageExtra& extra);

}  // namespace app
