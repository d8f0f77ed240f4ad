// What the client remembers around leaving a meeting, for as long as it runs.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>

#include "toolkit/state/provider.h"

namespace app {

/// The meetings that the user has left. A link or the way back does not enter them again by itself.
class RoomReentryGuard : public StateNotifier<std::set<std::string>> {
 public:
  RoomReentryGuard() : StateNotifier({}) {}
  void markLeft(const std::string& meetingId) {
    update([&](auto& left) { left.insert(meetingId); });
  }
  void allowRejoin(const std::string& meetingId) {
    update([&](auto& left) { left.erase(meetingId); });
  }
  bool isLeft(const std::string& meetingId) const { return state().contains(meetingId); }
};
inline Provider<RoomReentryGuard> roomReentryGuardProvider{Keep::always};

/// The id by which the service knows a guest who wants to come in; none for signed-in users.
std::optional<std::string> guestParticipantId();
/// Tells the service that the user has left a meeting, or has given up waiting for it, and must be let in anew next
/// time. Finishes even if the window is closed.
Task<void> giveUpAdmission(std::string meetingId);

/// Asks the open meeting before it is left.
class RoomExitCoordinator {
 public:
  /// Gets the location that the user is on the way to. Answers false to stay; a meeting that the
  /// user then leaves after all goes to that location by itself.
  using Handler = std::function<Task<bool>(std::string next)>;

  /// These are asked until the subscription ends, or later ones take their place. `goesBack` goes one step back within
  /// the meeting, and answers whether there was one.
  Subscription handle(Handler mayLeave, std::function<bool()> goesBack = [] { return false; });
  Task<bool> mayLeave(std::string next);
  bool goesBack() { return handlers_ && std::function(handlers_->goesBack)(); }
  /// The open meeting may be left without a question: its user cannot stay.
  void stopAsking() { handlers_ = nullptr; }

 private:
  struct Handlers {
    Handler mayLeave;
    std::function<bool()> goesBack;
  };
  std::shared_ptr<Handlers> handlers_;
};
inline Provider<RoomExitCoordinator> roomExitCoordinatorProvider{Keep::always};
/// The same for an open form in which something may have been typed.
inline Provider<RoomExitCoordinator> formExitCoordinatorProvider{Keep::always};

/// Why the server ended the meeting, if it said so. Every join clears it.
enum class MeetingEndReason {
  durationExpired,
  hostAlone,   ///< nobody else came
  maxRuntime,  ///< no meeting may last longer
};
inline Provider<ValueNotifier<std::optional<MeetingEndReason>>> meetingEndReasonProvider{Keep::always};

/// The last location outside of joining and meeting: where to go after a meeting.
using MeetingOrigin = ValueNotifier<std::optional<std::string>>;
inline Provider<MeetingOrigin> meetingOriginProvider{Keep::always};

}  // namespace app
