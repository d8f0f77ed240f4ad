#include "ui/pages/room/meeting_room_page.h"

#include "core/constants/ws_destinations.h"
#include "core/utils/server_time.h"
#include "core/utils/window_activity.h"
#include "data/models/websocket_event.h"
#include "l10n/dates.h"
#include "services/connectivity.h"
#include "services/ui_sound_service.h"
#include "toolkit/async/keep_running.h"
#include "ui/widgets/room/device_notices.h"
#include "ui/widgets/room/leave_menu.h"
#include "ui/widgets/room/passcode_dialog.h"
#include "ui/widgets/room/room_action_toast.h"

using namespace ui;

namespace app {

using Phase = RoomState::Phase;

constexpr int kToastAboveControls = 84, kToastElsewhere = 24;

static std::string endText() {
  const auto reason = meetingEndReasonProvider()->state();
  if (!reason) return texts.room_meetingEndedByHostSnack;
  return *reason == MeetingEndReason::hostAlone ? texts.room_meetingEndedNoOneJoined : texts.room_meetingEndedTimeUp;
}

static std::optional<std::string> textOf(const PageExtra& extra, const char* key) {
  const Value* found = extra.at(key);
  const auto* text = found ? found->as<std::string>() : nullptr;
  return text && !text->empty() ? std::optional(*text) : std::nullopt;
}

/// Also when the page goes because its window was closed: the program then waits for it.
static Task<void> leaveRoom(std::shared_ptr<RoomNotifier> room) {
  const KeepRunning untilLeft;
  co_await room->disconnect();
}

MeetingRoomPage::MeetingRoomPage(std::string meetingId, const PageExtra& extra)
    : id_(std::move(meetingId)),
      ticket_{.meetingUuid = id_, .passcode = textOf(extra, "passcode"), .participantName = textOf(extra, "name")} {
  body_ = new RoomBody(
      {.rejoin = [this] { return rejoin(); },
       .leave = [this] { goAway(); },
       .showsPeople = [this](std::set<std::string> sids) { room_->updateVideoSubscriptions(std::move(sids)); }});
  controls_ = new MeetingControlsBar(id_, speakerView_, [this] { return leave(); });
  setRoot(column(0, {offline_, header_->root(), body_->root(), ending_->root(), controls_->root()})
              .css("room")
              .role(ATK_ROLE_GROUPING)  // of a panel, every name in it would be read out
              .label(texts.room_untitledMeeting));
  // Not to the microphone's button: a second Enter in the lobby would let everybody listen.
  on(root(), "map", [this] { giveKeyboard(root()); });
  spawn(room_->connect(ticket_));

  appToastBottomOffset = kToastAboveControls;
  if (GApplication* program = g_application_get_default(); GTK_IS_APPLICATION(program)) {
    awake_ = gtk_application_inhibit(GTK_APPLICATION(program), nullptr, GTK_APPLICATION_INHIBIT_IDLE,
                                     texts.room_untitledMeeting);
  }
  exit_ = roomExitCoordinatorProvider()->handle([this](std::string next) { return mayLeave(std::move(next)); });
  events_ = channel_->subscribe(WsDestinations::meetingParticipants(id_), [this](const StompFrame& frame) {
    const auto event = WebSocketEvent::parse(frame.body);
    if (!event) return;
    const bool started = event->type == WsEventType::localRecordingStarted;
    if (!started && event->type != WsEventType::localRecordingStopped) return;
    const Value data = event->data;
    const Value* who = data.at("liveKitIdentity") ?: data.at("participantId");
    const auto* identity = who ? who->as<std::string>() : nullptr;
    if (!identity || identity->empty()) return;
    const auto* name = data.get<std::string>("participantName");
    started ? recorders_->recorderStarted(*identity, name ? *name : "") : recorders_->recorderStopped(*identity);
  });

  filming_ = localRecordingControllerProvider()->film([this] { return recordingSceneInput(); });

  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), prefs_, follow);
  watch(root(), raisedHandsProvider(), follow);
  watch(root(), speakerView_, follow);
  watch(root(), details_, follow);
  watch(root(), reconnect_, follow);
  watch(root(), recorders_, follow);
  watch(root(), connectivityProvider(),
        [this](const auto& network) { offline_.visible(network == Connectivity::offline); });
  tellAboutDevices(root());
  watch(root(), micRepairFailedProvider(), [this, before = micRepairFailedProvider()->state()](int count) {
    if (count > before) showAppToast(root(), texts.room_micRepairFailed);
  });
  watch(root(), backgroundEffectFailuresProvider(),
        [this, before = backgroundEffectFailuresProvider()->state()](int count) {
          if (count > before) showAppToast(root(), texts.room_bgEffectUnavailable);
        });
  watch(root(), localRecordingLostProvider(), [this](const auto& file) {
    if (!file) return;
    const std::string saved = file->empty() ? "" : " " + texts.room_localRecordingSaved(*file);
    showAppToast(root(), texts.room_localRecordingFailed + saved);
    localRecordingLostProvider()->set(std::nullopt);
  });
  watch(root(), room_, [this](const RoomState& room) { this->follow(room); });
  watch(root(), wakeUpProvider(), [this](int) { comeBack(); });
  watch(root(), windowHiddenProvider(), [this](bool hidden) {
    if (!hidden) comeBack();
  });
  tick();
}

MeetingRoomPage::~MeetingRoomPage() {
  if (!leaving_) spawn(leaveRoom(room_));
  appToastBottomOffset = kToastElsewhere;
  if (awake_) gtk_application_uninhibit(GTK_APPLICATION(g_application_get_default()), awake_);
  reconnect_->stop();
  prefs_->reset();
  if (!authNotifierProvider()->state().user()) channel_->disconnect();
}

// ---- What happens in the room

void MeetingRoomPage::follow(const RoomState& room) {
  const RoomState former = std::exchange(former_, room);
  if (room.phase == Phase::connected && former.phase != Phase::connected) onConnected(room);
  refresh();
  const bool isNews = room.failure && room.failure != former.failure;
  if (leaving_) return;
  if (isNews && awaitsAnswer(room)) return onFailure(*room.failure);
  if (isNews && room.failure->code == "passcode_locked_out") return goAway("", texts.meeting_passwordLockedOut);
  if (isNews && !refusalText(*room.failure).empty()) return goAway("", refusalText(*room.failure));
  // What the media client has given up. Whoever was replaced on another device stays out: else the two
  // would throw each other out for ever.
  const bool isLost = former.isLive() && !room.isLive() && room.phase != Phase::connecting;
  if (isLost && !(room.failure && room.failure->code == "duplicate_meeting_session")) reconnect_->start();
}

void MeetingRoomPage::onConnected(const RoomState& room) {
  reconnect_->stop();
  channel_->connect({.chatToken = room.token->chatToken.value_or(""),
                     .guestName = ticket_.participantName.value_or(""),
                     .meetingId = id_,
                     .participantId = room.token->participantId.value_or("")});
  spawn(learnWhoRecords());
  if (connectedAt_) return;
  connectedAt_ = std::chrono::system_clock::now();
  if (const auto seconds = room.token->sessionEndsInSeconds.value_or(0); seconds > 0) {
    secondsLeft_ = int(seconds);
    endReason_ = room.token->sessionEndReason.value_or("");
  }
  spawn(details_->refresh());
  const auto& meeting = details_->state().meeting;
  storageServiceProvider()->addRecentMeeting(
      {.meetingUuid = id_,
       .publicJoinId = meeting ? std::optional(meeting->publicJoinId()) : std::nullopt,
       .title = meeting && !meeting->title.empty() ? meeting->title : texts.room_untitledMeeting,
       .joinedAt = *connectedAt_,
       .wasGuest = !authNotifierProvider()->state().user(),
       .guestDisplayName = ticket_.participantName});
}

void MeetingRoomPage::onFailure(const ApiException& failure) {
  const std::string& code = failure.code;
  reconnect_->stop();
  if (code == "passcode_required") {
    spawn(askForPasscode());
  } else if (code == "already_joined") {
    spawn(askToTakeOver(failure));
  } else if (code == "waiting_room_required") {
    leaving_ = true;
    roomReentryGuardProvider()->allowRejoin(id_);
    ValueMap typed;
    if (ticket_.passcode) typed["passcode"] = *ticket_.passcode;
    if (ticket_.participantName) typed["name"] = *ticket_.participantName;
    router_->go("/room/" + id_ + "/waiting", typed);
  } else if (code == "authentication_required") {
    goAway("/login", texts.waiting_signInRequiredSubtitle);
  } else {
    goAway("", code == "removed_from_meeting_by_host" ? texts.room_removedByHostSnack : endText());
  }
}

/// Whoever joins later must know it, too.
Task<void> MeetingRoomPage::learnWhoRecords() {
  const auto token = room_->state().token;
  const auto state = co_await meetingRepositoryProvider()->localRecordingState(
      {.meetingId = id_, .chatToken = token ? token->chatToken.value_or("") : ""});
  if (state) recorders_->seed(*state);
}

bool MeetingRoomPage::isRecorded() const { return room_->state().recording || recorders_->state().anyoneRecording(); }

void MeetingRoomPage::tellAboutRecordings() {
  const bool told = std::exchange(recordingTold_, isRecorded());
  if (told && !recordingTold_) hideRoomActionToast();  // it would be wrong by now
  if (told || !recordingTold_) return;
  uiSoundServiceProvider()->playRecordingOn(*localMediaProvider()->speakers);
  showRoomActionToast(root(), {.message = texts.room_recordingConsent});
}

RecordingSceneInput MeetingRoomPage::recordingSceneInput() const {
  const RoomState& room = room_->state();
  const std::string sharer = room.currentScreenSharer();
  return {.participants = room.participants,
          .visible = visibleUnderViewPrefs(room.participants, prefs_->state(), sharer),
          .sharer = activeScreenSharer(room.participants, sharer),
          .pinnedIdentities = prefs_->state().pinnedIdentities,
          .speakerView = speakerView_->state()};
}

// ---- What is asked of the user

Task<void> MeetingRoomPage::askForPasscode() {
  if (std::exchange(asking_, true)) co_return;
  const auto passcode = co_await showPasscodeDialog(root(), id_);
  asking_ = false;
  if (!passcode) co_return goAway();
  co_await room_->retryJoinWithPasscode(*passcode);
}

Task<void> MeetingRoomPage::askToTakeOver(ApiException refusal) {
  if (std::exchange(asking_, true)) co_return;
  const auto field = [&](const char* name) { return textOf(refusal.fields, name).value_or(""); };
  const std::string platform = field("deviceLabel");
  const std::string device = platform == "web"       ? texts.room_deviceWeb
                             : platform == "android" ? texts.room_deviceAndroid
                             : platform == "ios"     ? texts.room_deviceIos
                             : platform == "windows" || platform == "macos" || platform == "linux"
                                 ? texts.room_deviceDesktop
                                 : texts.room_deviceOther;
  const auto since = parseServerTime(field("joinedAt"));
  const std::string message = since ? texts.room_alreadyJoinedBody(device, formatDate(*since, localPattern("jm")))
                                    : texts.room_alreadyJoinedBodyNoTime(device);
  const auto yes = co_await showAppConfirm(root(), {.title = texts.room_alreadyJoinedTitle,
                                                    .message = message,
                                                    .confirmLabel = texts.room_alreadyJoinedConfirm,
                                                    .mustAnswer = true});
  asking_ = false;
  if (yes != true) co_return goAway();
  co_await room_->retryJoinWithTakeover();
}

/// A host may end the meeting instead. If that fails, everybody stays.
Task<bool> MeetingRoomPage::wantsToLeave(bool offersToEnd) {
  if (!offersToEnd) {
    co_return co_await showAppConfirm(root(), {.title = texts.room_leaveConfirmTitle,
                                               .message = texts.room_leaveConfirmMessage,
                                               .confirmLabel = texts.room_leave,
                                               .kind = AppModalKind::destructive,
                                               .cancelLabel = texts.room_stayInMeeting}) == true;
  }
  const auto choice = co_await showHostLeaveMenu(controls_->leaveButton());
  if (choice != HostLeaveAction::endMeeting) co_return choice.has_value();
  const bool ended = (co_await details_->stopMeeting()).has_value();
  if (!ended) showAppToast(root(), texts.room_unableToEndMeeting);
  co_return ended;
}

// ---- Coming back and going

Task<void> MeetingRoomPage::rejoin() {
  const Phase phase = room_->state().phase;
  if (room_->state().isLive() || phase == Phase::connecting) co_return;
  showAppToast(root(), texts.room_tryingRejoin);
  co_await room_->reconnectToLastMeeting();
}

/// After standby, or when the window was hidden: who was lost meanwhile need not ask for it.
void MeetingRoomPage::comeBack() {
  const auto& failure = room_->state().failure;
  const bool isOver =
      failure && (RoomReconnectController::isAlwaysTerminal(*failure) || failure->code == "duplicate_meeting_session");
  const Phase phase = room_->state().phase;
  if (!leaving_ && !asking_ && !isOver && (phase == Phase::error || phase == Phase::disconnected)) reconnect_->start();
}

Task<void> MeetingRoomPage::leave() {
  const auto& token = room_->state().token;
  if (token && token->host && details_->state().isStarted() && !co_await wantsToLeave(true)) co_return;
  goAway();
}

Task<bool> MeetingRoomPage::mayLeave(std::string next) {
  if (leaving_ || !room_->state().isLive()) co_return true;
  if (std::exchange(asking_, true)) co_return false;
  const bool isHost = room_->state().token && room_->state().token->host;
  const bool leaves = co_await wantsToLeave(isHost);
  asking_ = false;
  if (leaves) goAway(next);
  co_return false;
}

void MeetingRoomPage::goAway(const std::string& next, const std::string& reason) {
  leaving_ = true;
  const auto router = router_;  // the page, and all that is in it, goes meanwhile
  const std::string toast = reason;
  const std::string destination = next.empty() ? locationAfterMeeting() : next;
  GtkWidget* window = Layers::of(root()).root();
  roomReentryGuardProvider()->markLeft(id_);
  hideRoomActionToast();
  spawn(leaveRoom(room_));
  router->go(destination);
  appToastBottomOffset = kToastElsewhere;
  if (!toast.empty()) showAppToast(window, toast);
}

// ---- What is seen

std::string MeetingRoomPage::elapsed() const {
  if (!room_->state().isLive()) return "";
  const auto& meeting = details_->state().meeting;
  std::optional<Time> start;
  if (meeting) start = meeting->actualStartTime;
  if (!start && details_->state().isStarted()) start = meeting->scheduledStartTime;
  if (!start) start = connectedAt_;
  return start ? formatDuration(std::chrono::floor<std::chrono::seconds>(serverNow() - *start)) : "--:--";
}

void MeetingRoomPage::tick() {
  clock_.start(std::chrono::seconds(1), [this] {
    if (secondsLeft_ && *secondsLeft_ > 0) --*secondsLeft_;
    tick();
  });
  refreshHeader();
}

void MeetingRoomPage::refreshHeader() {
  const RoomState& room = room_->state();
  const auto speaker = std::ranges::find_if(room.participants, [](const auto& each) { return showsAsSpeaking(*each); });
  header_->show({.speaker = speaker == room.participants.end() ? "" : displayNameOf(**speaker),
                 .time = elapsed(),
                 .quality = room.phase == Phase::connected && room.self() ? room.self()->quality
                                                                          : media::ConnectionQuality::unknown,
                 .recording = isRecorded(),
                 .reconnecting = room.phase == Phase::reconnecting});
  ending_->show(secondsLeft_, endReason_);
}

void MeetingRoomPage::refresh() {
  const RoomState& room = room_->state();
  const std::string sharer = room.currentScreenSharer();
  const auto& camera = localMediaProvider()->state().camera;
  body_->show(room, reconnect_->state(),
              {.everybody = room.participants,
               .participants = visibleUnderViewPrefs(room.participants, prefs_->state(), sharer),
               .sharer = activeScreenSharer(room.participants, sharer),
               .pinnedIdentities = prefs_->state().pinnedIdentities,
               .raisedHands = raisedHandsProvider()->state(),
               .mirrored = !camera || DeviceService::cameraLabelIsFront(camera->name)},
              speakerView_->state());
  refreshHeader();
  tellAboutRecordings();
}

}  // namespace app
