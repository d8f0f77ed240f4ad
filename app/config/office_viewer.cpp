/*
 * Hands out the viewer's address that the build defines.
 */
#include "config/office_viewer.h"

namespace app {

std::string officeViewerUrl() { return OFFICE_VIEWER_URL; }

}  // namespace app
