// Why the service has ended the user's session.
#pragma once

#include "toolkit/state/provider.h"

namespace app {

enum class SessionEndedReason { passwordChanged, tokenUnusable, accountDisabled };

inline Provider<ValueNotifier<SessionEndedReason>> sessionEndedReasonProvider{Keep::always};

}  // namespace app
