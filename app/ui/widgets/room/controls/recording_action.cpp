#include "ui/widgets/room/controls/recording_action.h"

#include "providers/meetings/meeting_details_provider.h"
#include "services/api_error_text.h"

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
  const char* const sayNothing[] = {texts.failure_unexpected, "Failed to start", "Failed to stop",
                                    texts.failure_server};
  const std::string text = apiErrorText(failure, texts.room_recordingActionFailed);
  const auto begins = [&](const char* words) { return text.starts_with(words); };
  return std::ranges::any_of(sayNothing, begins) ? texts.room_recordingActionFailed : text;
}

/// Tells how it went, also when the control is gone by then.
static Task<void> stopLocalRecording(ui::WidgetMark window) {
  const auto file = co_await localRecordingControllerProvider()->stop();
  if (!window.get()) co_return;
  if (!file) showAppToast(window.get(), texts.room_localRecordingFailed);
  if (file && !file->empty()) showAppToast(window.get(), texts.room_localRecordingSaved(*file));
}

static Task<void> recordHere(ui::Component& owner, std::string meetingId, bool on) {
  const auto recording = localRecordingControllerProvider();
  if (recording->isActive() == on) co_return;
  if (!on) {
    showAppToast(owner.root(), texts.room_localRecordingSaving);
    co_return co_await stopLocalRecording(ui::WidgetMark(ui::Layers::of(owner.root()).root()));
  }
  const auto& meeting = meetingDetailsNotifierProvider(meetingId)->state().meeting;
  const auto started = co_await recording->start(meetingId, meeting ? meeting->title : "");
  if (!started) showAppToast(owner.root(), recordingErrorText(started.error()));
}

static Task<void> recordInCloud(ui::Component& owner, std::string meetingId, bool on) {
  const auto recording = meetingRecordingProvider(meetingId);
  if (recording->state().isCloudActive() == on) co_return;
  const auto changed = co_await (on ? recording->start() : recording->stop());
  if (!changed && recording->state().inCloud == on) co_return;  // it was refused because it is already done
  showAppToast(owner.root(), !changed ? recordingErrorText(changed.error())
                             : on     ? texts.room_recordingStarting
                                      : texts.room_recordingStopping);
}

Task<void> startOrStopRecording(ui::Component& owner, std::string meetingId, RecordingLook said) {
  return (said.control == local ? recordHere : recordInCloud)(owner, std::move(meetingId), !said.isOn);
}

}  // namespace app
