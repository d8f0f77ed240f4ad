#pragma once

#include <string>

#include "toolkit/state/provider.h"

namespace app {

/// The meeting to open once somebody has signed in; empty: none. The router goes there.
inline Provider<ValueNotifier<std::string>> pendingJoinMeetingIdProvider{Keep::always};

}  // namespace app
