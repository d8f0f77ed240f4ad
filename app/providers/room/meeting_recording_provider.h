// Whether a meeting is recorded, by the service or on somebody's device, and what the user may do about it.
//
//   recording_ = meetingRecordingProvider(meetingId);
//   watch(root(), recording_, &MeetingRecording::isAnyActive, [this](bool on) { badge_.visible(on); });
//   co_await recording_->start();      in the cloud; on this device: localRecordingControllerProvider
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/room/hands_and_co_hosts.h"
#include "providers/room/local_recording_provider.h"
#include "providers/room/local_recording_room_provider.h"
#include "toolkit/async/latest.h"

namespace app {

/// What the service was asked to do, until it says that it has.
enum class RecordingTransition { none, starting, stopping };

/// The recording that the user may start and stop.
enum class RecordControl { hidden, cloud, local };

struct MeetingRecording {
  bool inCloud = false;   ///< as the service says
  bool onDevice = false;  ///< anybody's, also the user's own
  RecordingTransition transition = RecordingTransition::none;
  RecordControl control = RecordControl::hidden;
  bool mayRecordHere = true;    ///< as a host, or with a host's permission; unchanged while the user is away
  bool startsByItself = false;  ///< on this device, as the meeting was planned
  bool neverBegan = false;      ///< the service took the order to record, and nothing has come of it

  bool isBusy() const { return transition != RecordingTransition::none; }
  /// As the control shows it: what was asked for counts at once.
  bool isCloudActive() const { return isBusy() ? transition == RecordingTransition::starting : inCloud; }
  /// Whether something is recorded. A recording that was only asked for doesn't count, as it may never begin.
  bool isAnyActive() const { return onDevice || (inCloud && isCloudActive()); }
  bool operator==(const MeetingRecording&) const = default;
};

/// What the user's control depends on.
struct RecordRights {
  bool isInside = false, isHost = false;  ///< co-hosts are hosts here
  bool planHasCloud = false, planHasLocal = false;
  bool isPermitted = false;  ///< by a host, to record on their own device
  bool isLoaded = false;     ///< what the service says of recordings on devices
  bool isStarted = false;    ///< the meeting
  bool prefersLocal = false;
};
/// Hosts record where the meeting was planned to be, or else where the plan lets them. Everybody else may only do so
/// on their own device, and only with a host's permission.
RecordControl resolveRecordControl(const RecordRights& rights);

class MeetingRecordingNotifier : public StateNotifier<MeetingRecording> {
 public:
  explicit MeetingRecordingNotifier(std::string meetingId,
                                    std::chrono::milliseconds patience = std::chrono::seconds(30));

  // Recording by the service. Ignored while it is starting or stopping already. They finish also when nobody watches
  // any more.
  Task<Result<>> start() { return change(RecordingTransition::starting); }
  Task<Result<>> stop() { return change(RecordingTransition::stopping); }

 private:
  Task<Result<>> change(RecordingTransition to);
  void refresh();
  RecordRights rights() const;
  void endTransition();
  void giveUp();

  const std::string meetingId_;
  const std::chrono::milliseconds patience_;  // after this, what the service says counts again
  const std::shared_ptr<MeetingRepository> meetings_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<LocalRecordingRoomNotifier> recorders_ = localRecordingRoomProvider();
  const std::shared_ptr<LocalRecordingController> own_ = localRecordingControllerProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_;
  const std::shared_ptr<CoHostNotifier> coHosts_ = coHostProvider();
  const PlanGatePtr planHasCloud_ = canRecordProvider(), planHasLocal_ = planAllowsLocalRecordingProvider();
  Latest requests_;
  Timer givingUp_;
  std::vector<Subscription> subscriptions_;
};
inline Provider<MeetingRecordingNotifier, std::string> meetingRecordingProvider;

}  // namespace app
