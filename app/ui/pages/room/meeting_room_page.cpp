#include "ui/pages/room/meeting_room_page.h"

#include "providers/room/hands_and_co_hosts.h"
#include "services/connectivity.h"
#include "ui/pages/room/host_requests.h"
#include "ui/pages/room/meeting_chat.h"
#include "ui/pages/room/meeting_hands.h"
#include "ui/pages/room/meeting_knocks.h"
#include "ui/pages/room/meeting_mini_window.h"
#include "ui/pages/room/meeting_notices.h"
#include "ui/pages/room/meeting_roles.h"
#include "ui/pages/room/push_to_talk.h"
#include "ui/widgets/room/controls/leave_button.h"
#include "ui/widgets/room/device_notices.h"
#include "ui/widgets/room/panels/room_panel_dock.h"
#include "ui/widgets/room/shared_media/upload_bar.h"
#include "ui/widgets/room/stage/reactions_overlay.h"

using namespace ui;

namespace app {

constexpr int kToastsAbove = 84;  // the controls

static RoomTicket ticketFor(const std::string& meetingId, const PageExtra& extra) {
  const auto typed = [&](const char* key) {
    const auto* text = extra.get<std::string>(key);
    return text && !text->empty() ? std::optional(*text) : std::nullopt;
  };
  return {.meetingUuid = meetingId, .passcode = typed("passcode"), .participantName = typed("name")};
}

MeetingRoomPage::MeetingRoomPage(std::string meetingId, const PageExtra& extra) : id_(std::move(meetingId)) {
  body_ = new RoomBody(
      id_, {.rejoin = [this] { entry_->rejoin(); },
            .leave = [this] { exit_->goAway(); },
            .showsPeople = [this](std::set<std::string> sids) { room_->updateVideoSubscriptions(std::move(sids)); }});
  const auto leave = [this] { return exit_->leave(); };
  const El leaveButton = make<LeaveButton>(id_, leave);
  header_ = new RoomHeader(leaveButton);
  controls_ = new MeetingControlsBar(id_, speakerView_, leaveButton);
  auto* files = new PipFiles(id_);
  miniTop_.add({make<PipTitleBar>(miniRecording_), make<PipWaitingBanner>(id_), files->root()});
  miniControls_ = make<PipControlStrip>(id_, leave);
  panels_ = make<RoomPanelDock>(id_);
  upload_ = column(0, {make<UploadBar>(id_)});
  const El offline = offlineBanner();
  auto* stage = new Custom;  // reactions rise above it
  stage->root().add({body_->root(), make<ReactionsOverlay>(),
                     row(8, {stageReconnecting_, stageRecording_}).css("stage-badges").align(kCenter, kStart)});
  const El meeting = column(0, {miniTop_, offline, header_->root(), stage->root(), ending_->root(), upload_,
                                controls_->root(), miniControls_});
  setRoot(row(0, {files->dropOn(meeting).expand(), panels_})
              .css("room")
              .role(ATK_ROLE_GROUPING)  // in a panel, every name would be read out
              .label(texts.room_untitledMeeting));
  // The keyboard doesn't go to the microphone's button: a second Enter in the lobby would let everybody listen.
  on(root(), "map", [this] { giveKeyboard(root()); });
  onEvent(root(), "key-press-event", [this, panels = roomPanelsProvider(id_)](GdkEvent* event) {
    if (event->key.keyval != GDK_KEY_Escape) return false;
    if (!fullscreen_->state()) return panels->closeAll();
    fullscreen_->exit();
    return true;
  });

  exit_ = new MeetingExit(root(), id_, leaveButton);
  entry_ = new MeetingEntry(root(), ticketFor(id_, extra), *exit_);
  make<MeetingNotices>(root(), id_);
  make<MeetingKnocks>(root(), id_);
  make<MeetingChat>(root(), id_);
  make<HostRequests>(root(), id_);
  make<MeetingRoles>(root(), id_);
  make<MeetingHands>(root(), id_);
  make<PushToTalk>(root());
  make<MeetingRecordings>(root(), id_, speakerView_);
  make<MeetingMiniWindow>(root());
  tellAboutDevices(root());

  watch(root(), connectivityProvider(), [this, offline](const auto& network) {
    offline.visible(network == Connectivity::offline);
    showHeader();
  });
  const auto headerChanged = [this](auto&&...) { showHeader(); };
  const auto bodyChanged = [this](auto&&...) { showBody(); };
  watch(root(), clock_, headerChanged);
  watch(root(), clock_, &MeetingTime::secondsLeft, [this](const auto& left) { whiteboard_->setSecondsLeft(left); });
  watch(root(), recording_, headerChanged);
  watch(root(), prefs_, bodyChanged);
  watch(root(), raisedHandsProvider(), bodyChanged);
  watch(root(), speakerView_, bodyChanged);
  watch(root(), reconnect_, [this](const auto&) { showHeader(), showBody(); });
  watch(root(), sharedMedia_, [](const SharedMediaState& media) { return media.session.has_value(); }, bodyChanged);
  watch(root(), whiteboard_, &WhiteboardState::isOpen, bodyChanged);
  watch(root(), room_, [this](const auto&) { showHeader(), showBody(); });
  watch(root(), pip_, [this](bool) { showForm(); });
  watch(root(), fullscreen_, [this](bool isFull) {
    if (isFull) formerFocus_ = focusOf(root());
    showForm();
    GtkWidget* const former = formerFocus_.get();
    if (!isFull && former && gtk_widget_get_mapped(former)) giveKeyboard(former);  // somebody may have been writing
  });
}

MeetingRoomPage::~MeetingRoomPage() {
  prefs_->reset();
  fullscreen_->exit();
}

/// In the mini window, the body stands between a title bar and controls of its own. In full screen it has nothing
/// around it.
void MeetingRoomPage::showForm() {
  const bool isMini = pip_->state(), isWhole = !isMini && !fullscreen_->state();
  for (const El part : {header_->root(), upload_, controls_->root(), panels_}) part.visible(isWhole);
  for (const El part : {miniTop_, miniControls_}) part.visible(isMini);
  setToastsAbove(root(), isMini ? kNoToasts : kToastsAbove);
  if (isMini) hideAppToast();                                 // it would lie on "Mute"
  if (!isMini && fullscreen_->state()) giveKeyboard(root());  // else nothing would hear Escape
  showHeader();
  showBody();
}

void MeetingRoomPage::showHeader() {
  if (exit_->isLeaving()) return;  // it fades out as it was
  const RoomState& room = room_->state();
  const MeetingTime& time = clock_->state();
  const auto speaker = std::ranges::find_if(room.participants, [](const auto& each) { return showsAsSpeaking(*each); });
  const bool isRecorded = recording_->state().isAnyActive(),
             isReconnecting = room.phase == RoomState::Phase::reconnecting;
  // What the media server said last holds only while it can be heard.
  const bool isKnown = room.phase == RoomState::Phase::connected && room.self() &&
                       connectivityProvider()->state() != Connectivity::offline;
  const auto unheard =
      roomMessageFor(room, reconnect_->state()) ? media::ConnectionQuality::lost : media::ConnectionQuality::unknown;
  miniRecording_.visible(isRecorded);
  stageRecording_.visible(isRecorded && fullscreen_->state() && !pip_->state());
  stageReconnecting_.visible(isReconnecting && (fullscreen_->state() || pip_->state()));
  header_->show({.speaker = speaker == room.participants.end() ? "" : displayNameOf(**speaker),
                 .time = time.elapsed ? formatDuration(*time.elapsed) : "",
                 .quality = isKnown ? room.self()->quality : unheard,
                 .recording = isRecorded,
                 .reconnecting = isReconnecting});
  ending_->show(pip_->state() ? std::nullopt : time.secondsLeft, time.endReason);
}

void MeetingRoomPage::showBody() {
  if (exit_->isLeaving()) return;
  const RoomState& room = room_->state();
  const std::string sharer = room.currentScreenSharer();
  const auto& camera = localMediaProvider()->state().camera;
  const bool sharesMedia = sharedMedia_->state().session.has_value(), drawsTogether = whiteboard_->state().isOpen();
  // Full screen stays while the connection is lost.
  if (room.phase == RoomState::Phase::connected && (drawsTogether || (sharer.empty() && !sharesMedia)))
    fullscreen_->exit();
  body_->show(room, reconnect_->state(),
              {.everybody = room.participants,
               .participants = visibleUnderViewPrefs(room.participants, prefs_->state(), sharer),
               .sharer = activeScreenSharer(room.participants, sharer),
               .sharesMedia = sharesMedia,
               .whiteboard = drawsTogether,
               .pinnedIdentities = prefs_->state().pinnedIdentities,
               .raisedHands = raisedHandsProvider()->state(),
               .mirrored = !camera || DeviceService::cameraLabelIsFront(camera->name)},
              speakerView_->state());
}

}  // namespace app
