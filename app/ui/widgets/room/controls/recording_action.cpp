#include "ui/widgets/room/controls/recording_action.h"

#include "providers/meetings/meeting_details_provider.h"

namespace app {

using enum RecordControl;

static RecordingLook deviceLook(LocalRecordingStatus status) {
  using enum LocalRecordingStatus;
  switch (status) {
    case idle:
      return {local, false, false, true, texts.room_recordToDevice, texts.room_recordingIdle};
    case starting:
      return {local, false, false, false, texts.room_recordingStarting, texts.room_recordingStarting};
    case recording:
      return {local, true, false, true, texts.room_stopDeviceRecording, texts.room_deviceRecordingLive};
    case paused:
      return {local, true, true, true, texts.room_stopDeviceRecording, texts.room_localRecordingPaused};
    case stopping:
      break;
  }
  return {local, false, false, false, texts.room_localRecordingSaving, texts.room_localRecordingSaving};
}

RecordingLook recordingLook(const MeetingRecording& recording, LocalRecordingStatus own) {
  if (recording.control == local || own != LocalRecordingStatus::idle) return deviceLook(own);
  const bool isOn = recording.isCloudActive(), isBusy = recording.isBusy();
  return {recording.control,
          isOn,
          false,
          !isBusy,
          isBusy ? (isOn ? texts.room_recordingStarting : texts.room_recordingStopping)
                 : (isOn ? texts.room_stopRecording : texts.room_startRecording),
          isOn ? texts.room_recordingLive : texts.room_recordingIdle};
}

std::string recordingErrorText(const ApiException& failure) {
  const char* const sayNothing[] = {texts.failure_unexpected, texts.failure_unknown, "Failed to start",
                                    "Failed to stop", texts.failure_server};
  const auto begins = [&](const char* words) { return failure.message.starts_with(words); };
  return failure.message.empty() || std::ranges::any_of(sayNothing, begins) ? texts.room_recordingActionFailed
                                                                            : failure.message;
}

/// Tells how it went, also when the control is gone by then.
static Task<void> stopLocalRecording(ui::WidgetMark window) {
  const auto file = co_await localRecordingControllerProvider()->stop();
  if (!window.get()) co_return;
  if (!file) showAppToast(window.get(), texts.room_localRecordingFailed);
  if (file && !file->empty()) showAppToast(window.get(), texts.room_localRecordingSaved(*file));
}

static Task<void> toggleLocalRecording(ui::Component& owner, std::string meetingId) {
  const auto recording = localRecordingControllerProvider();
  if (recording->isActive()) {
    showAppToast(owner.root(), texts.room_localRecordingSaving);
    co_return co_await stopLocalRecording(ui::WidgetMark(ui::Layers::of(owner.root()).root()));
  }
  const auto& meeting = meetingDetailsNotifierProvider(meetingId)->state().meeting;
  const auto started = co_await recording->start(meetingId, meeting ? meeting->title : "");
  if (!started) showAppToast(owner.root(), recordingErrorText(started.error()));
}

static Task<void> toggleCloudRecording(ui::Component& owner, std::string meetingId) {
  const auto recording = meetingRecordingProvider(meetingId);
  const bool isOn = recording->state().isCloudActive();
  const auto changed = co_await (isOn ? recording->stop() : recording->start());
  showAppToast(owner.root(), !changed ? recordingErrorText(changed.error())
                             : isOn   ? texts.room_recordingStopping
                                      : texts.room_recordingStarting);
}

Task<void> toggleRecording(ui::Component& owner, std::string meetingId) {
  const auto look =
      recordingLook(meetingRecordingProvider(meetingId)->state(), localRecordingControllerProvider()->state());
  return look.control == local ? toggleLocalRecording(owner, std::move(meetingId))
                               : toggleCloudRecording(owner, std::move(meetingId));
}

}  // namespace app
