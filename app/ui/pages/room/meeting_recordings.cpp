#include "ui/pages/room/meeting_recordings.h"

#include "data/repositories/meeting_repository.h"
#include "services/ui_sound_service.h"
#include "ui/widgets/room/controls/recording_action.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/room/stage/participant_visibility.h"

using namespace ui;

namespace app {

MeetingRecordings::MeetingRecordings(El page, std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView)
    : meetingId_(std::move(meetingId)), speakerView_(std::move(speakerView)) {
  setRoot(page);
  listen();
  filming_ = localRecordingControllerProvider()->film([this] { return sceneInput(); });
  watch(root(), recorders_, [this](const LocalRecordingRoomState& now) { follow(now); });
  watch(root(), own_, [this](LocalRecordingStatus) {
    if (isNamedInVain()) sync_.reload();
  });
  watch(root(), recording_, &MeetingRecording::mayRecordHere, [this](bool may) {
    if (!may) spawn(own_->finish());
  });
  watch(root(), recording_, &MeetingRecording::isAnyActive, [this](bool isOn) { tell(isOn); });
  watch(root(), recording_, &MeetingRecording::neverBegan, [this](bool failed) {
    if (failed) showRoomActionToast(root(), {.message = texts.room_recordingNeverBegan, .untilSeen = true});
  });
  watch(root(), recording_, &MeetingRecording::startsByItself, [this](bool starts) {
    if (starts) spawn(startByItself());
  });
}

void MeetingRecordings::listen() {
  started_ = events_->on(WsEventType::localRecordingStarted, [this](const MeetingEvent& event) {
    sync_.heard();
    if (!event.identity.empty()) recorders_->recorderStarted(event.identity, event.text("participantName"));
  });
  stopped_ = events_->on(WsEventType::localRecordingStopped, [this](const MeetingEvent& event) {
    sync_.heard();
    recorders_->recorderStopped(event.identity);
  });
  permitted_ = events_->on(WsEventType::localRecordingPermissionChanged, [this](const MeetingEvent& event) {
    sync_.heard();
    const auto* chatId = event.data.get<std::string>("canonicalId");
    const auto* isPermitted = event.data.get<bool>("permitted");
    if (chatId) recorders_->permissionChanged(*chatId, isPermitted && *isPermitted);
  });
}

Task<Result<>> MeetingRecordings::load(MeetingSync::IsLatest isLatest) {
  const auto told = co_await meetingRepositoryProvider()->localRecordingState(room_->state().pass());
  if (!told || !isLatest()) co_return done(told);
  recorders_->seed(*told);
  if (!isNamedInVain()) co_return Result<>();
  co_return co_await own_->reportStopped(room_->state().pass(), *me_.participantId);
}

/// Others still see the user as recording, because the word that it has ended didn't get through.
bool MeetingRecordings::isNamedInVain() const {
  return own_->state() == LocalRecordingStatus::idle && me_.participantId &&
         recorders_->state().recorders.contains(*me_.participantId);
}

void MeetingRecordings::follow(const LocalRecordingRoomState& now) {
  const LocalRecordingRoomState former = std::exchange(known_, now);
  if (const auto& token = room_->state().token) me_ = *token;
  if (former.seeded != now.seeded) return;  // what the user finds on coming is no news
  for (const auto& [identity, name] : former.recorders)
    if (!now.recorders.contains(identity) && identity != me_.participantId &&
        room_->state().phase == RoomState::Phase::connected)
      showAppToast(root(), texts.room_localRecordingStoppedBy(name));
  for (const auto& [identity, name] : now.recorders)
    if (!former.recorders.contains(identity) && identity != me_.participantId)
      showAppToast(root(), texts.room_localRecordingStartedBy(name));
  const std::string chatId = me_.chatParticipantId.value_or("");
  const bool isPermitted = now.permitted.contains(chatId);
  if (isPermitted == former.permitted.contains(chatId)) return;
  showAppToast(root(), isPermitted ? texts.room_youMayRecordLocally : texts.room_yourLocalRecordingRevoked);
  if (!isPermitted) spawn(own_->finish());
}

void MeetingRecordings::tell(bool isOn) {
  constexpr const char* kAbout = "recording";
  if (!isOn) return hideRoomActionToast(kAbout);  // it would be wrong by now
  uiSoundServiceProvider()->playRecordingOn(*localMediaProvider()->speakers);
  showRoomActionToast(root(), {.message = texts.room_recordingConsent, .about = kAbout});
}

/// Decided once: somebody who ends a recording doesn't want another. One in the meeting is enough, and co-hosts leave
/// it to the host.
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
