// Takes a picture of the user with the camera, also while a meeting has it.
#pragma once

#include "toolkit/widgets/ui.h"
#include "ui/widgets/common/network_image.h"

namespace app {

Future<std::optional<Picture>> showSelfieDialog(ui::El context);

}  // namespace app
