// What a host is asked before something happens to a meeting that others count on. A component asks, and the answer is
// lost with it:
//
//   if (co_await confirmEarlyStartIfNeeded(*this, meeting)) co_await start();
#pragma once

#include "data/models/meeting_model.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Whether to start the meeting now. Asks if it is more than half an hour before its time. Rooms of a series may be
/// opened at any time.
Task<bool> confirmEarlyStartIfNeeded(ui::Component& asking, MeetingModel meeting);

/// Gives the meeting another PIN for people who join by phone, if the host agrees, and says how it went. True: there is
/// a new one, which the caller fetches.
Task<bool> confirmAndRegenerateDialInPin(ui::Component& asking, std::string meetingId);

}  // namespace app
