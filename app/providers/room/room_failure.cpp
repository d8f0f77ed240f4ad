/*
 * Maps a failure from the service or the client to one rule, which says what happens next and what
 * the user reads. ruleFor() does the lookup, and sendsAway() and textOf() build on its result. Two
 * reasons get their text from elsewhere: the opening time comes from the failure's fields, the
 * cause of an ended meeting from meetingEndReasonProvider.
 */
#include "providers/room/room_failure.h"

#include <algorithm>

#include "core/utils/server_time.h"
#include "l10n/dates.h"
#include "providers/room/room_leave.h"
#include "services/api_error_text.h"

namespace app {

using enum RoomFailure;
using enum RoomFailureRule::Next;

// The last two are found without a code.
static const RoomFailureRule kRules[] = {
    {passcodeRequired, "passcode_required", ask},
    {waitingRoomRequired, "waiting_room_required", ask},
    {alreadyJoined, "already_joined", ask},
    {authenticationRequired, "authentication_required", leave, &texts.room_cantJoinTitle,
     &texts.waiting_signInRequiredSubtitle},
    {passcodeLockedOut, "passcode_locked_out", leave, &texts.room_cantJoinTitle, &texts.meeting_passwordLockedOut},
    {notInSchedule, "not_in_schedule", leave, &texts.room_cantJoinTitle, &texts.room_roomNotOpenYet},
    {linkExpired, "meeting_link_expired", leave, &texts.room_cantJoinTitle, &texts.room_linkExpired},
    {notStarted, "meeting_not_started", leave, &texts.room_cantJoinTitle, &texts.meeting_notStartedYet},
    {endedByHost, "meeting_ended_by_host", leave, &texts.room_meetingEndedTitle, &texts.room_meetingEndedByHostSnack},
    {removedByHost, "removed_from_meeting_by_host", leave, &texts.room_removedTitle, &texts.room_removedByHostSnack},
    {planLimit, "plan_limit", stay, &texts.room_cantJoinTitle},
    {openedOnOtherDevice, "duplicate_meeting_session", rejoin, &texts.room_disconnectedTitle,
     &texts.room_openedAnotherDevice},
    {connectFailed, "meeting_connect_failed", rejoin, &texts.room_cantJoinTitle, &texts.room_connectFailed},
    {refused, "", stay, &texts.room_cantJoinTitle},
    {interrupted, "", rejoin, &texts.room_disconnectedTitle, &texts.room_connectionInterrupted},
};

// Always finds a rule, because the last one has no code and accepts whatever got that far. A known
// code wins whatever the status: "plan_limit" gives planLimit even with 403. Without a known code,
// 403 gives `refused` and 500 gives `interrupted`. So rules with a code must stand before these
// two, and `refused` before `interrupted`.
const RoomFailureRule& ruleFor(const ApiException& failure) {
  const bool isRefused = failure.status == 401 || failure.status == 403 || failure.status == 404;
  return *std::ranges::find_if(kRules, [&](const RoomFailureRule& rule) {
    return *rule.code ? rule.code == failure.code : rule.reason != refused || isRefused;
  });
}

bool sendsAway(const ApiException& refusal) {
  switch (ruleFor(refusal).reason) {
    case waitingRoomRequired:
    case endedByHost:
    case removedByHost:
      return true;
    // A 403 without a `message` field does not send anybody away, nor does a 401 or 404.
    case refused:  // in the service's own words: a proxy says no, too
      return refusal.status == 403 && refusal.fields.get<std::string>("message");
    default:
      return false;
  }
}

static std::string opening(const ApiException& failure) {
  const auto* next = failure.fields.get<std::string>("nextOccurrence");
  const auto time = next ? parseServerTime(*next) : std::nullopt;
  // Covers both a missing time and one that cannot be parsed.
  if (!time) return texts.room_roomNotOpenYet;
  return texts.room_roomOpensAt(formatDate(*time, localPattern("MMMEdjm", "EEE, MMM d • h:mm a")));
}

static std::string ending() {
  const auto reason = meetingEndReasonProvider()->state();
  // No reason from the server is taken as the host's own decision.
  if (!reason) return texts.room_meetingEndedByHostSnack;
  switch (*reason) {
    case MeetingEndReason::hostAlone:
      return texts.room_meetingEndedNoOneJoined;
    case MeetingEndReason::durationExpired:
    case MeetingEndReason::maxRuntime:
      break;
  }
  return texts.room_meetingEndedTimeUp;
}

// These two reasons are answered before the table's text is looked at, so a change to their text
// there does not show here. Rules without a text, such as planLimit and `refused`, fall through to
// apiErrorText().
std::string textOf(const ApiException& failure) {
  const RoomFailureRule& rule = ruleFor(failure);
  if (rule.reason == notInSchedule) return opening(failure);
  if (rule.reason == endedByHost) return ending();
  return rule.text ? *rule.text : apiErrorText(failure);
}

}  // namespace app
