// The services of the program that runs this module (host/): background effects, local recording.
#pragma once

#include "toolkit/channel/messenger.h"

namespace app {

/// Calls go through this. The root application puts the program's messenger here; without it every call is answered
/// with kNotImplemented.
inline Provider<Messenger> hostServicesProvider{Keep::always};

}  // namespace app
