/*
 * Turns a MeetingModel into display entries, each with a symbol, a name and a value, grouped by
 * subject. The functions keep no state and can be called in any order. Times, password and phone
 * entries that don't apply are left out, as a shorter or empty list or nullopt. statusLook()
 * stands apart and picks the word, sign and style class for the status.
 */
#include "ui/widgets/meetings/details/meeting_facts.h"

#include "core/utils/text.h"
#include "l10n/texts.h"
#include "providers/meetings/meeting_share.h"
#include "ui/widgets/meetings/meeting_times.h"

namespace app {

std::string shownValue(const MeetingFact& fact) { return fact.leftToRight ? leftToRight(fact.value) : fact.value; }

// A personal meeting gives no entries at all. Without an effective end there is just the start,
// since the length needs both.
MeetingFacts timeFacts(const MeetingModel& meeting) {
  if (meeting.isPersonal) return {};
  const Time start = meeting.listingStart();
  MeetingFacts facts{{"schedule", texts.meeting_startTime, dayAndTime(start)}};
  if (const auto end = meeting.effectiveEnd()) {
    facts.push_back({"event_available", texts.meeting_endTime, dayAndTime(*end)});
    facts.push_back({"timer", texts.meeting_duration, lengthInMinutes(start, *end)});
  }
  return facts;
}

MeetingFact hostFact(const MeetingModel& meeting) { return {"person", texts.meeting_host, meeting.hostFullName()}; }

MeetingFact idFact(const MeetingModel& meeting) {
  return {"badge", texts.meeting_meetingId, meeting.publicJoinId(), true, texts.meeting_idCopied};
}

MeetingFact linkFact(const MeetingModel& meeting) {
  return {"link", texts.meeting_joinLink, joinLink(meeting), true, texts.meeting_joinLinkCopied};
}

// A password counts only when protection is on, and it is trimmed: " a1 " gives "a1", and blanks
// alone give nullopt.
std::optional<MeetingFact> passwordFact(const MeetingModel& meeting) {
  const std::string password = meeting.isPasswordProtected ? trimmed(meeting.meetingPassword.value_or("")) : "";
  if (password.empty()) return std::nullopt;
  return MeetingFact{"lock", texts.meeting_badgePassword, password, true, texts.commonCopied};
}

// Needs dial-in enabled, a PIN and at least one number. Two numbers and the PIN 1234 give three
// entries, the last being "1234#". `copied` stays null for all of them.
MeetingFacts phoneFacts(const MeetingModel& meeting, const std::vector<std::string>& dialInNumbers) {
  const std::string pin = meeting.dialInEnabled ? meeting.dialInPin.value_or("") : "";
  if (pin.empty() || dialInNumbers.empty()) return {};
  MeetingFacts facts;
  for (const auto& number : dialInNumbers) facts.push_back({"call", texts.meeting_dialIn, number, true});
  facts.push_back({"dialpad", texts.meeting_phonePin, pin + "#", true});
  return facts;
}

MeetingFacts settingFacts(const MeetingModel& meeting, bool hasWaitingRooms) {
  MeetingFacts facts{{"groups", texts.meeting_maxParticipants, std::to_string(meeting.maxParticipants)}};
  const auto add = [&](const char* symbol, const char* name, bool isOn) {
    const char* value = isOn ? texts.meeting_enabled : texts.meeting_disabled;
    facts.push_back({.symbol = symbol, .name = name, .value = value, .isOn = isOn});
  };
  add("lock", texts.meeting_passwordProtection, meeting.isPasswordProtected);
  if (hasWaitingRooms) add("hourglass_top", texts.meeting_waitingRoom, meeting.waitingRoomEnabled);
  return facts;
}

MeetingStatusLook statusLook(const MeetingModel& meeting) {
  switch (meeting.meetingStatus) {
    case MeetingStatus::started:
      return {texts.meeting_statusInProgress, "videocam", "status-running"};
    case MeetingStatus::ended:
      return {texts.meeting_statusEnded, "check_circle", "status-ended"};
    case MeetingStatus::cancelled:
      return {texts.meeting_statusCancelled, "cancel", "status-over"};
    case MeetingStatus::scheduled:
      break;
  }
  // Reached for scheduled meetings, so a started one shows as in progress whatever isExpired()
  // says. A status without a case above would also end up here.
  if (meeting.isExpired()) return {texts.meeting_statusExpired, "schedule", "status-over"};
  return {texts.meeting_statusScheduled, "schedule", "status-scheduled"};
}

}  // namespace app
