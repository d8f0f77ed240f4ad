/*
 * Hands out the version text that the build defines as APP_VERSION.
 */
#include "config/app_version.h"

namespace app {

std::string appVersion() { return APP_VERSION; }

}  // namespace app
