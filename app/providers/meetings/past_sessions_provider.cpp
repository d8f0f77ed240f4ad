/*
 * Loads a meeting's sessions and recordings at the same time and keeps them apart in the state, so
 * that one can fail without the other being lost. sessionsOf() joins them by session id when they
 * are to be shown.
 */
#include "providers/meetings/past_sessions_provider.h"

#include "data/repositories/meeting_repository.h"
#include "services/api_error_text.h"

namespace app {

std::optional<Time> PastSession::start() const {
  if (info && info->startedAt) return info->startedAt;
  // The first recording in the list's order stands in; the times aren't compared.
  return recordings.empty() ? std::nullopt : recordings.front().startedAt;
}

std::int64_t PastSession::attendees() const {
  if (!info) return 0;
  // A count of zero gives way to the peak: 0 attendees with a peak of 4 yields 4.
  return info->attendeeCount > 0 ? info->attendeeCount : info->peakParticipants;
}

std::vector<PastSession> sessionsOf(const PastSessions& past) {
  std::vector<PastSession> all;
  const auto recorded = [&](std::optional<std::int64_t> session) {
    std::vector<Recording> some;
    for (const auto& one : past.recordings.value_or(std::vector<Recording>())) {
      // Two empty optionals are equal, so asking for nullopt finds the recordings without a
      // session.
      if (one.sessionId == session) some.push_back(one);
    }
    return some;
  };
  for (const auto& info : past.sessions.value_or(std::vector<MeetingSessionInfo>())) {
    all.push_back({info, recorded(info.id)});
  }
  // These go last, in an entry without info, which is added only if there are any.
  if (const auto rest = recorded(std::nullopt); !rest.empty()) all.push_back({std::nullopt, rest});
  return all;
}

PastSessionsNotifier::PastSessionsNotifier(std::string meetingId)
    : StateNotifier({}), meetingId_(std::move(meetingId)), meetings_(meetingRepositoryProvider()) {
  spawn(load());
}

Task<void> PastSessionsNotifier::load() {
  const auto isLatest = loads_.next();
  update([](auto& now) {
    now.loading = true;
    now.error.clear();
  });
  auto recorded = start(meetings_->listRecordings(meetingId_));  // meanwhile
  const auto sessions = co_await meetings_->listSessions(meetingId_);
  const auto recordings = co_await recorded;
  // An overtaken load leaves even `loading` alone, because the newer one is still to end it.
  if (!isLatest()) co_return;
  update([&](auto& now) {
    now.loading = false;
    if (sessions) now.sessions = *sessions;
    if (recordings) now.recordings = *recordings;
    // If both have failed, the sessions' error is the one shown.
    if (!sessions || !recordings) now.error = apiErrorText(sessions ? recordings.error() : sessions.error());
  });
}

}  // namespace app
