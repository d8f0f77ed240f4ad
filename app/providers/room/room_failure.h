// Why the user is not in the meeting, or no longer: what a RoomState::failure means, and what follows.
//
// Another reason is a member here, and one line of the table in room_failure.cpp.
#pragma once

#include "core/errors/api_exception.h"
#include "l10n/texts.h"

namespace app {

enum class RoomFailure {
  passcodeRequired,
  waitingRoomRequired,
  alreadyJoined,  ///< on another device, which could be disconnected
  authenticationRequired,
  passcodeLockedOut,
  notInSchedule,
  linkExpired,
  notStarted,
  endedByHost,
  removedByHost,
  planLimit,
  refused,              ///< for any other reason of the service's own
  openedOnOtherDevice,  ///< and therefore closed here
  connectFailed,        ///< to the media server
  interrupted,          ///< or the service was never reached
};

struct RoomFailureRule {
  RoomFailure reason;
  const char* code;  ///< of the failure
  enum class Next {
    ask,     ///< nothing is wrong yet: the user's answer leads on, or another page
    leave,   ///< back to where the user came from, where they are told why
    stay,    ///< the page says why; later it may go better
    rejoin,  ///< the same, and offers to try again
  } next;
  const char* const* title = nullptr;  ///< a member of `texts`, so always in the language of the interface
  const char* const* text = nullptr;   ///< unless the failure itself says more: see textOf()

  /// Whether no further attempt can change it.
  bool isAlwaysTerminal() const { return next == Next::ask || next == Next::leave; }
  /// Whether the client may join again without being asked. Two devices that both do would throw each other out for
  /// ever.
  bool allowsComingBack() const { return next == Next::rejoin && reason != RoomFailure::openedOnOtherDevice; }
};
const RoomFailureRule& ruleFor(const ApiException& failure);

/// Whether a refused token also sends away somebody who is in the meeting already. Most refusals are only about coming
/// in: a passcode, a free place, another device, a link that has expired.
bool sendsAway(const ApiException& refusal);

/// What the user reads about it, with what the service said.
std::string textOf(const ApiException& failure);

}  // namespace app
