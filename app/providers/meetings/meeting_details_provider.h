// One meeting as the service knows it, for all screens that show it or act on it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/repositories/meeting_repository.h"
#include "toolkit/state/provider.h"

namespace app {

struct MeetingDetailsState {
  bool loading = true;  ///< and nothing is known yet
  std::optional<MeetingModel> meeting;
  std::vector<ParticipantResponse> participants;
  std::string error;  ///< why nothing is known

  bool isStarted() const { return meeting && meeting->meetingStatus == MeetingStatus::started; }
  bool operator==(const MeetingDetailsState&) const = default;
};

/// What is known stays, whatever fails later.
class MeetingDetailsNotifier : public StateNotifier<MeetingDetailsState> {
 public:
  explicit MeetingDetailsNotifier(std::string meetingId);

  Task<void> refresh();
  // They finish also when nobody watches any more.
  Task<Result<>> startMeeting() { return change(&MeetingRepository::startMeeting); }
  Task<Result<>> stopMeeting() { return change(&MeetingRepository::stopMeeting); }  ///< for everyone

 private:
  Task<Result<>> change(Task<Result<MeetingModel>> (MeetingRepository::*call)(std::string));

  const std::string meetingId_;
  const std::shared_ptr<MeetingRepository> meetings_ = meetingRepositoryProvider();
};
inline Provider<MeetingDetailsNotifier, std::string> meetingDetailsNotifierProvider;

}  // namespace app
