// One meeting as the service knows it, for all screens that show it or act on it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/models/meeting_model.h"
#include "data/models/meeting_requests.h"
#include "toolkit/async/latest.h"
#include "toolkit/state/provider.h"

namespace app {

class MeetingRepository;

struct MeetingDetailsState {
  bool loading = true;  ///< and nothing is known yet
  std::optional<MeetingModel> meeting;
  std::vector<ParticipantResponse> participants;
  std::string error;  ///< why nothing is known; if `meeting` is set, it has been deleted since

  bool isStarted() const { return meeting && meeting->meetingStatus == MeetingStatus::started; }
  bool operator==(const MeetingDetailsState&) const = default;
};

/// What is known stays, whatever fails later.
class MeetingDetailsNotifier : public StateNotifier<MeetingDetailsState> {
 public:
  explicit MeetingDetailsNotifier(std::string meetingId);

  Task<void> refresh();
  Task<Result<>> load();  ///< the same, for callers that must know whether it failed
  // They finish also when nobody watches any more.
  Task<Result<>> startMeeting();
  Task<Result<>> stopMeeting();  ///< for everyone
  Task<Result<>> updateMeeting(MeetingUpdateRequest request);
  /// Leaves everything else as the service has it by then: others change the meeting, too.
  Task<Result<>> changeOption(bool MeetingModel::* option, bool on);
  Task<Result<>> deleteMeeting();
  Task<Result<>> removeParticipant(std::int64_t participantId);

  /// What people may send from now on, as the service has told everybody. What it doesn't name stays.
  void applyMediaPolicy(std::optional<bool> audio, std::optional<bool> video, std::optional<bool> screenShare);

 private:
  Task<Result<>> change(Task<Result<MeetingModel>> call);

  const std::string meetingId_;
  const std::shared_ptr<MeetingRepository> meetings_;
  Latest loads_, changes_;  // a load that began before a change knows nothing of it
};
inline Provider<MeetingDetailsNotifier, std::string> meetingDetailsNotifierProvider;

}  // namespace app
