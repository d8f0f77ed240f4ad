#pragma once

#include <string>

#include "core/utils/deep_link_utils.h"
#include "toolkit/state/provider.h"

namespace app {

/// The meeting, or a link to it, to open once somebody has signed in; empty: none. The router goes there.
inline Provider<ValueNotifier<std::string>> pendingJoinMeetingIdProvider{Keep::always};

/// Remembers the passcode, too, so that somebody who came with it needn't type it after signing in.
inline void joinAfterSignIn(const std::string& meetingId, const std::string& passcode) {
  pendingJoinMeetingIdProvider()->set(passcode.empty() ? meetingId
                                                       : DeepLinkUtils::buildWebJoinLink(meetingId, passcode));
}

}  // namespace app
