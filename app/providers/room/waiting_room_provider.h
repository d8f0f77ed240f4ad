// The waiting room of a meeting, from both sides of its door.
#pragma once

#include "core/utils/absence.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/meeting_sync.h"

namespace app {

class MeetingRepository;

struct WaitingRoomState {
  enum class Phase { initial, waiting, admitted, denied };
  Phase phase = Phase::initial;
  bool notStarted = false;  ///< the user waits for the meeting to begin, not for its host
  bool canStart = false;    ///< and the user is its host
  // Why somebody was denied, if not by the host.
  bool signInRequired = false, ended = false;
  bool operator==(const WaitingRoomState&) const = default;
};

/// Somebody who wants to be let in. Letting go of it leaves the waiting room.
class WaitingRoomNotifier : public StateNotifier<WaitingRoomState> {
 public:
  /// The host's answer comes through the realtime channel; whatever the channel doesn't tell is asked for at this
  /// `interval`.
  explicit WaitingRoomNotifier(std::chrono::milliseconds interval = std::chrono::seconds(5),
                               std::chrono::milliseconds longestAbsence = std::chrono::seconds(60));
  ~WaitingRoomNotifier() override;

  /// An empty `name` stands for the user's own.
  Task<void> requestJoin(std::string meetingId, std::string name);
  /// The answer was late, most often as the computer slept: nobody need be there any more.
  bool isLongAbsent() const { return absence_.isLong(); }

 private:
  using Phase = WaitingRoomState::Phase;
  bool waits() const { return state().phase == Phase::waiting; }
  void receive(const StompFrame& frame);
  void follow(const JoinReadiness& answer);
  Task<std::optional<Time>> startOfSession();

  const std::chrono::milliseconds interval_;
  Absence absence_;
  const std::shared_ptr<MeetingRepository> meetings_;
  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  std::string meetingId_;
  std::optional<std::string> guestId_;  // none for signed-in users
  Subscription answers_;
};
inline Provider<WaitingRoomNotifier> waitingRoomNotifierProvider;

/// A name that is fit to stand in a text. For a telephone, it is the number.
std::string nameOf(const WaitingParticipant& who);

/// The people who wait to be let into this meeting, the latest last. Only hosts see them. Kept up to date as long as
/// anybody watches.
class WaitingRoomParticipantsNotifier : public StateNotifier<std::vector<WaitingParticipant>> {
 public:
  explicit WaitingRoomParticipantsNotifier(std::string meetingId);

  /// The person goes from the list at once, and comes back if the call fails.
  Task<Result<>> admit(std::string participantKey);
  Task<Result<>> deny(std::string participantKey);

 private:
  using Decision = Task<Result<>> (MeetingRepository::*)(MeetingPass, std::string);
  Task<Result<>> decide(Decision decision, std::string participantKey);
  void followRights();
  void receive(const StompFrame& frame);
  Task<Result<>> load(MeetingSync::IsLatest isLatest);
  void show(std::vector<WaitingParticipant> waiting);

  const std::string meetingId_;
  const std::shared_ptr<MeetingRepository> meetings_;
  const std::shared_ptr<WebSocketNotifier> channel_ = webSocketNotifierProvider();
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  bool isHost_ = false;
  std::vector<std::string> decided_;  // whose answer is on its way: late lists still have them
  Subscription knocks_;
  std::vector<Subscription> subscriptions_;
  MeetingSync sync_{meetingId_, [this](MeetingSync::IsLatest isLatest) { return load(std::move(isLatest)); }};
};
inline Provider<WaitingRoomParticipantsNotifier, std::string> waitingRoomParticipantsNotifierProvider;

}  // namespace app
