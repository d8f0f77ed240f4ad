#include "ui/pages/room/meeting_recordings.h"

#include "services/ui_sound_service.h"
#include "ui/widgets/room/controls/recording_action.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/room/stage/participant_visibility.h"

using namespace ui;

namespace app {

MeetingRecordings::MeetingRecordings(El page, std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView)
    : meetingId_(std::move(meetingId)), speakerView_(std::move(speakerView)) {
  setRoot(page);
  followRecorders();
  filming_ = localRecordingControllerProvider()->film([this] { return sceneInput(); });
  // Events may have been missed each time.
  watch(root(), room_, &RoomState::phase,
        [this](RoomState::Phase phase) { learnWhoRecords(phase == RoomState::Phase::connected); });
  watch(root(), webSocketNotifierProvider(), &WebSocketState::isConnected,
        [this](bool isConnected) { learnWhoRecords(isConnected); });
  watch(root(), recording_, &MeetingRecording::isAnyActive, [this](bool isOn) { tell(isOn); });
  watch(root(), recording_, &MeetingRecording::startsByItself, [this](bool starts) {
    if (starts) spawn(startByItself());
  });
}

void MeetingRecordings::followRecorders() {
  const auto isMe = [this](const MeetingEvent& event) {
    return room_->state().self() && room_->state().self()->identity == event.identity;
  };
  started_ = events_->on(WsEventType::localRecordingStarted, [this, isMe](const MeetingEvent& event) {
    if (event.identity.empty()) return;
    recorders_->recorderStarted(event.identity, event.text("participantName"));
    if (!isMe(event)) showAppToast(root(), texts.room_localRecordingStartedBy(event.text("participantName")));
  });
  stopped_ = events_->on(WsEventType::localRecordingStopped, [this, isMe](const MeetingEvent& event) {
    recorders_->recorderStopped(event.identity);
    if (!isMe(event) && room_->state().phase == RoomState::Phase::connected)
      showAppToast(root(), texts.room_localRecordingStoppedBy(event.text("participantName")));
  });
  permitted_ = events_->on(WsEventType::localRecordingPermissionChanged,
                           [this](const MeetingEvent& event) { permissionChanged(event); });
}

void MeetingRecordings::permissionChanged(const MeetingEvent& event) {
  const auto* chatId = event.data.get<std::string>("canonicalId");
  if (!chatId) return;
  const auto* flag = event.data.get<bool>("permitted");
  const bool isPermitted = flag && *flag;
  recorders_->permissionChanged(*chatId, isPermitted);
  const auto& token = room_->state().token;
  if (!token || token->chatParticipantId != *chatId) return;
  showAppToast(root(), isPermitted ? texts.room_youMayRecordLocally : texts.room_yourLocalRecordingRevoked);
  if (!isPermitted) spawn(own_->finish());
}

void MeetingRecordings::learnWhoRecords(bool isConnected) {
  const auto& token = room_->state().token;
  if (isConnected && token)
    spawn(recorders_->learn({.meetingId = meetingId_, .chatToken = token->chatToken.value_or("")}));
}

void MeetingRecordings::tell(bool isOn) {
  constexpr const char* kAbout = "recording";
  if (!isOn) return hideRoomActionToast(kAbout);  // it would be wrong by now
  uiSoundServiceProvider()->playRecordingOn(*localMediaProvider()->speakers);
  showRoomActionToast(root(), {.message = texts.room_recordingConsent, .about = kAbout});
}

/// Decided once: whoever ends it doesn't want another. One in the meeting is enough, and co-hosts leave it to the host.
Task<void> MeetingRecordings::startByItself() {
  if (std::exchange(isDecided_, true) || own_->state() != LocalRecordingStatus::idle) co_return;
  const RoomState& room = room_->state();
  const auto isOther = [&](const auto& recorder) { return recorder.first != room.self()->identity; };
  const bool isRecorded = std::ranges::any_of(recorders_->state().recorders, isOther);
  const bool hasHost = std::ranges::any_of(room.participants, [](const auto& who) { return isHost(*who); });
  if (isRecorded || (hasHost && !room.token->host)) co_return;
  const auto& meeting = meetingDetailsNotifierProvider(meetingId_)->state().meeting;
  const auto started = co_await own_->start(meetingId_, meeting ? meeting->title : "");
  if (!started) showAppToast(root(), recordingErrorText(started.error()));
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
