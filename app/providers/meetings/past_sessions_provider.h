// What took place in a meeting: its sessions, and what was recorded in them.
#pragma once

#include "data/models/session_models.h"
#include "toolkit/async/latest.h"
#include "toolkit/state/provider.h"

namespace app {

class MeetingRepository;

struct PastSessions {
  // Each stays if it can't be loaded again; none before the first load.
  std::optional<std::vector<MeetingSessionInfo>> sessions;
  std::optional<std::vector<Recording>> recordings;
  bool loading = false;
  std::string error;  ///< why the last load has failed, or a part of it
  bool operator==(const PastSessions&) const = default;
};

/// One session, or all that was recorded outside of any.
struct PastSession {
  std::optional<MeetingSessionInfo> info;
  std::vector<Recording> recordings;

  std::int64_t id() const { return info ? info->id : 0; }
  std::optional<Time> start() const;
  std::int64_t attendees() const;
  bool operator==(const PastSession&) const = default;
};
std::vector<PastSession> sessionsOf(const PastSessions& past);

class PastSessionsNotifier : public StateNotifier<PastSessions> {
 public:
  explicit PastSessionsNotifier(std::string meetingId);
  Task<void> load();

 private:
  const std::string meetingId_;
  const std::shared_ptr<MeetingRepository> meetings_;
  Latest loads_;
};
inline Provider<PastSessionsNotifier, std::string> pastSessionsProvider;

}  // namespace app
