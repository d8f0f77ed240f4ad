#pragma once

#include "toolkit/state/provider.h"

namespace app {

/// Whether the user is at the client's window, also while the desktop holds the keyboard for a moment. Turning true
/// means that they have come back: the time to look for what has changed meanwhile.
inline Provider<ValueNotifier<bool>> windowActiveProvider{Keep::always};

/// Whether the window is minimised.
inline Provider<ValueNotifier<bool>> windowHiddenProvider{Keep::always};

}  // namespace app
