#include "providers/meetings/meeting_details_provider.h"

namespace app {

MeetingDetailsNotifier::MeetingDetailsNotifier(std::string meetingId)
    : StateNotifier({}), meetingId_(std::move(meetingId)) {
  spawn(refresh());
}

Task<void> MeetingDetailsNotifier::refresh() {
  if (!state().meeting) set({});
  auto participants = start(meetings_->getParticipants(meetingId_));  // meanwhile
  const auto meeting = co_await meetings_->getMeetingById(meetingId_);
  const auto invited = co_await participants;
  if (meeting && invited) {
    set({.loading = false, .meeting = *meeting, .participants = *invited});
  } else if (!state().meeting) {
    set({.loading = false, .error = (meeting ? invited.error() : meeting.error()).message});
  }
}

Task<Result<>> MeetingDetailsNotifier::change(Task<Result<MeetingModel>> (MeetingRepository::*call)(std::string)) {
  const auto self = shared_from_this();
  const auto meeting = co_await (meetings_.get()->*call)(meetingId_);
  if (meeting)
    update([&](auto& now) {
      now.loading = false;
      now.meeting = *meeting;
    });
  co_return done(meeting);
}

}  // namespace app
