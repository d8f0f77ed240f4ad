// The user's meetings, for all pages that list them.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/utils/sync_gate.h"
#include "data/models/meeting_model.h"
#include "toolkit/async/latest.h"
#include "toolkit/state/provider.h"

namespace app {

class MeetingRepository;

struct MeetingListState {
  std::optional<std::vector<MeetingModel>> meetings;  ///< none before the first load
  bool syncing = false;
  std::string error;  ///< why there are none; once they have come, they stay
  bool operator==(const MeetingListState&) const = default;
};

/// Asks for them at once, whenever this client has changed a meeting, and after a failure until they come.
class MeetingListNotifier : public ValueNotifier<MeetingListState> {
 public:
  /// `pause`: until it asks again after a failure.
  explicit MeetingListNotifier(std::chrono::milliseconds pause = std::chrono::seconds(10));

  /// Asks again, unless the service was asked in the last half a minute: for whenever the user comes
  /// to see the list. How it went is in the state.
  void sync() { spawn(ask(false)); }
  void refresh() { std::ignore = start(load()); }
  Task<bool> load();  ///< the same, for callers that must know whether it worked

 private:
  Task<void> ask(bool force) {
    return gate_.run([this] { return fetch(); }, force);
  }
  Task<void> fetch();

  const std::shared_ptr<MeetingRepository> repository_;
  SyncGate gate_{std::chrono::seconds(30)};
  const std::chrono::milliseconds pause_;
  Timer again_;
  Latest known_;  // an answer that was on its way when a meeting was deleted still has it
  Subscription deletions_, changes_;
};
inline Provider<MeetingListNotifier> meetingListNotifierProvider;

}  // namespace app
