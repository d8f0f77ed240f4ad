#include "ui/widgets/room/local_recording_action.h"

#include "providers/meetings/meeting_details_provider.h"

namespace app {

std::string recordingErrorText(const ApiException& failure) {
  constexpr const char* kSayNothing[] = {"An unexpected error occurred", "Failed to start", "Failed to stop",
                                         "Server error"};
  const auto begins = [&](const char* words) { return failure.message.starts_with(words); };
  return failure.message.empty() || std::ranges::any_of(kSayNothing, begins) ? texts.room_recordingActionFailed
                                                                             : failure.message;
}

Task<void> toggleLocalRecording(ui::Component& owner, std::string meetingId) {
  const auto recording = localRecordingControllerProvider();
  if (recording->isActive()) {
    showAppToast(owner.root(), texts.room_localRecordingSaving);
    const auto file = co_await recording->stop();
    if (!file) showAppToast(owner.root(), texts.room_localRecordingFailed);
    if (file && !file->empty()) showAppToast(owner.root(), texts.room_localRecordingSaved(*file));
    co_return;
  }
  const auto& meeting = meetingDetailsNotifierProvider(meetingId)->state().meeting;
  const auto started = co_await recording->start(meetingId, meeting ? meeting->title : "");
  if (!started) showAppToast(owner.root(), recordingErrorText(started.error()));
}

}  // namespace app
