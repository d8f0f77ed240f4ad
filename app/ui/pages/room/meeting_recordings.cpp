#include "ui/pages/room/meeting_recordings.h"

#include "services/ui_sound_service.h"
#include "ui/widgets/room/participant_visibility.h"
#include "ui/widgets/room/room_action_toast.h"

using namespace ui;

namespace app {

MeetingRecordings::MeetingRecordings(El page, std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView)
    : meetingId_(std::move(meetingId)), speakerView_(std::move(speakerView)) {
  setRoot(page);
  followRecorders();
  filming_ = localRecordingControllerProvider()->film([this] { return sceneInput(); });
  watch(root(), room_, &RoomState::phase, [this](RoomState::Phase phase) {
    if (phase == RoomState::Phase::connected) spawn(learnWhoRecords());
  });
  watch(root(), room_, &RoomState::recording, [this](bool) { tell(); });
  watch(root(), recorders_, [this](const auto&) { tell(); });
  watch(root(), localRecordingLostProvider(), [this](const auto& file) {
    if (!file) return;
    const std::string saved = file->empty() ? "" : " " + texts.room_localRecordingSaved(*file);
    showAppToast(root(), texts.room_localRecordingFailed + saved);
    localRecordingLostProvider()->set(std::nullopt);
  });
}

void MeetingRecordings::followRecorders() {
  started_ = events_->on(WsEventType::localRecordingStarted, [this](const MeetingEvent& event) {
    const auto* name = event.data.get<std::string>("participantName");
    if (!event.identity.empty()) recorders_->recorderStarted(event.identity, name ? *name : "");
  });
  stopped_ = events_->on(WsEventType::localRecordingStopped,
                         [this](const MeetingEvent& event) { recorders_->recorderStopped(event.identity); });
}

Task<void> MeetingRecordings::learnWhoRecords() {
  const auto token = room_->state().token;
  const auto state = co_await meetingRepositoryProvider()->localRecordingState(
      {.meetingId = meetingId_, .chatToken = token ? token->chatToken.value_or("") : ""});
  if (state) recorders_->seed(*state);
}

void MeetingRecordings::tell() {
  const bool wasTold = std::exchange(told_, isOn());
  if (wasTold && !told_) hideRoomActionToast();  // it would be wrong by now
  if (wasTold || !told_) return;
  uiSoundServiceProvider()->playRecordingOn(*localMediaProvider()->speakers);
  showRoomActionToast(root(), {.message = texts.room_recordingConsent});
}

RecordingSceneInput MeetingRecordings::sceneInput() const {
  const RoomState& room = room_->state();
  const RoomViewPrefs& prefs = roomViewPrefsProvider()->state();
  const std::string sharer = room.currentScreenSharer();
  return {.participants = room.participants,
          .visible = visibleUnderViewPrefs(room.participants, prefs, sharer),
          .sharer = activeScreenSharer(room.participants, sharer),
          .pinnedIdentities = prefs.pinnedIdentities,
          .speakerView = speakerView_->state()};
}

}  // namespace app
