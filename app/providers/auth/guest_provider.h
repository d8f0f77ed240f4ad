// What a guest, who has no account, has entered on the way to a meeting. Empty: nothing.
#pragma once

#include <string>

#include "toolkit/state/provider.h"

namespace app {

using SharedText = ValueNotifier<std::string>;

inline Provider<SharedText> guestDisplayNameProvider{Keep::always};
inline Provider<SharedText> guestMeetingTitleProvider{Keep::always};
/// The passcode that let the guest in. Never shown or logged.
inline Provider<SharedText> guestMeetingPasswordProvider{Keep::always};

/// The meeting to open once somebody has signed in. The router goes there.
inline Provider<SharedText> pendingJoinMeetingIdProvider{Keep::always};

}  // namespace app
