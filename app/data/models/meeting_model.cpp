/*
 * Derives what lists and labels show from the raw fields of a meeting or participant. Two private
 * predicates hold the rules for open rooms and finished meetings, and the checks for past meetings
 * build on them. Nothing is cached, so results follow the fields and the time passed in.
 */
#include "data/models/meeting_model.h"

#include "core/utils/initials.h"
#include "core/utils/text.h"
#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(ParticipantResponse)
DEFINE_RECORD(MeetingModel)

namespace {

/// A room of a series, which stays open after its planned end.
bool isOpenRoom(const MeetingModel& meeting) {
  // A recurring room with a fixed time and no nextOccurrence doesn't count as open, so its planned
  // end applies again.
  return meeting.isRecurringRoom && (meeting.noFixedTime || meeting.nextOccurrence);
}

bool isOver(const MeetingModel& meeting) {
  return meeting.meetingStatus == MeetingStatus::ended || meeting.meetingStatus == MeetingStatus::cancelled;
}

}  // namespace

std::string ParticipantResponse::fullName() const {
  if (firstName && lastName) return *firstName + " " + *lastName;
  // Presence decides here, not content: the first field that is set wins.
  for (const auto* name : {&firstName, &lastName, &username, &participantName}) {
    if (*name) return **name;
  }
  return "Anonymous";
}

std::string ParticipantResponse::initials() const {
  // The last name counts only beside a first name; otherwise username, participantName and
  // participantEmail are tried in turn.
  const auto first = upperInitial(firstName.value_or(""));
  if (!first.empty()) return first + upperInitial(lastName.value_or(""));
  const auto user = upperInitial(username.value_or(""));
  if (!user.empty()) return user;

  const auto name = trimmed(participantName.value_or(""));
  return initialsOf(name.empty() ? upperInitial(trimmed(participantEmail.value_or(""))) : name);
}

bool MeetingModel::isExpired(Time now) const {
  return meetingStatus == MeetingStatus::scheduled && !isOpenRoom(*this) && scheduledEndTime < now;
}

bool MeetingModel::isPast(Time now) const { return isOver(*this) || isExpired(now); }

bool MeetingModel::isPastForListing(Time now) const {
  if (isOver(*this)) return true;
  // Unlike in isExpired, a started meeting counts even before its planned end, unless it is an
  // open room.
  return !isOpenRoom(*this) && (meetingStatus == MeetingStatus::started || scheduledEndTime < now);
}

Time MeetingModel::listingStart() const {
  if (sessionStartedAt) return *sessionStartedAt;
  return isRecurringRoom ? nextOccurrence.value_or(scheduledStartTime) : scheduledStartTime;
}

std::optional<Time> MeetingModel::effectiveEnd() const {
  if (sessionId) return sessionEndedAt;
  if (isPersonal || noFixedTime) return std::nullopt;
  // Keeps the planned length but counts from the shown start: planned 10:00 to 10:30 and begun at
  // 10:05, it ends at 10:35.
  return listingStart() + (scheduledEndTime - scheduledStartTime);
}

std::int64_t MeetingModel::scheduledDuration() const {
  return std::chrono::duration_cast<std::chrono::minutes>(scheduledEndTime - scheduledStartTime).count();
}

std::string MeetingModel::hostFullName() const {
  if (hostFirstName && hostLastName) return *hostFirstName + " " + *hostLastName;
  return hostFirstName ? *hostFirstName : hostLastName ? *hostLastName : hostUsername;
}

// The reference points into this object, so it must not outlive it.
const std::string& MeetingModel::publicJoinId() const {
  return seriesPublicId && !seriesPublicId->empty() ? *seriesPublicId : meetingUuid;
}

std::string MeetingModel::rowKey() const {
  return sessionId ? meetingUuid + "#" + std::to_string(*sessionId) : meetingUuid;
}

}  // namespace app
