#include "ui/pages/room/meeting_exit.h"

#include "core/utils/uri.h"
#include "providers/whiteboard/whiteboard_provider.h"
#include "toolkit/async/keep_running.h"
#include "toolkit/widgets/find.h"
#include "ui/widgets/common/app_toast.h"
#include "ui/widgets/room/controls/leave_menu.h"
#include "ui/widgets/room/room_action_toast.h"
#include "ui/widgets/shell/fullscreen_mode.h"

using namespace ui;

namespace app {

/// Finishes even if the page goes because its window was closed: the program then waits for it.
static Task<void> disconnect(std::shared_ptr<RoomNotifier> room) {
  const KeepRunning untilLeft;
  co_await room->disconnect();
}

MeetingExit::MeetingExit(El page, std::string meetingId, El leaveButton)
    : meetingId_(std::move(meetingId)), leaveButton_(leaveButton) {
  setRoot(page);
  asked_ = roomExitCoordinatorProvider()->handle([this](std::string next) { return mayLeave(std::move(next)); },
                                                 [this] { return goesBack(); });
}

MeetingExit::~MeetingExit() {
  if (!leaving_) leaveRoom();
  roomReconnectControllerProvider()->stop();
  if (!authNotifierProvider()->state().user()) webSocketNotifierProvider()->disconnect();
}

void MeetingExit::leaveRoom() {
  roomReconnectControllerProvider()->stop();  // first: it would join again
  if (!isHost()) spawn(giveUpAdmission(meetingId_));
  spawn(disconnect(room_));
}

bool MeetingExit::isHost() const { return room_->state().token && room_->state().token->host; }

Task<void> MeetingExit::leave() {
  if (isHost() && details_->state().isStarted() && !co_await wantsToLeave(true)) co_return;
  goAway();
}

/// A link to this very meeting only brings its window to the front.
bool MeetingExit::leadsHere(const std::string& location) const {
  const auto& meeting = details_->state().meeting;
  const std::string page = location.substr(0, location.find('?'));
  return page == "/join/" + encodeUriComponent(meetingId_) ||
         (meeting && page == "/join/" + encodeUriComponent(meeting->publicJoinId()));
}

Task<bool> MeetingExit::mayLeave(std::string next) {
  if (leaving_ || !room_->state().isLive()) co_return true;
  if (leadsHere(next)) co_return false;
  if (std::exchange(asking_, true)) co_return false;
  uncover();
  panels_->closeAll();
  const bool leaves = co_await wantsToLeave(isHost(), next);
  asking_ = false;
  if (leaves) goAway(next);
  co_return false;
}

void MeetingExit::uncover() {
  for (const Layer& layer : Layers::of(root()).covering())
    if (layer.dismissible && (leaving_ || !holdsTypedText(layer.content))) layer.dismiss();
}

bool MeetingExit::goesBack() {
  const auto now = std::chrono::steady_clock::now();
  const bool isRepeated = now - std::exchange(wentBack_, now) < 500ms;
  if (const auto covering = Layers::of(root()).covering(); !covering.empty()) {
    // A key that is held doesn't close the question that it has just opened.
    if (covering.front().dismissible && !(asking_ && isRepeated)) covering.front().dismiss();
    return true;
  }
  if (const auto fullscreen = fullscreenModeProvider(); fullscreen->state()) return fullscreen->exit(), true;
  if (panels_->closeAll()) return true;
  if (router_->canPop()) return false;  // and then the router asks
  spawn(leaveAfterAsking());
  return true;
}

Task<void> MeetingExit::leaveAfterAsking() {
  if (!leaving_ && co_await mayLeave("")) goAway();
}

/// If ending the meeting fails, everybody stays.
Task<bool> MeetingExit::wantsToLeave(bool offersToEnd, std::string next) {
  if (!offersToEnd) {
    co_return co_await showAppConfirm(root(), {.title = texts.room_leaveConfirmTitle,
                                               .message = texts.room_leaveConfirmMessage,
                                               .confirmLabel = texts.room_leave,
                                               .kind = AppModalKind::destructive,
                                               .cancelLabel = texts.room_stayInMeeting}) == true;
  }
  const auto choice = co_await showHostLeaveMenu(root(), leaveButton_);
  if (choice != HostLeaveAction::endMeeting) co_return choice.has_value();
  const El wait = spinner(20);
  leaveButton_.child().add(wait);
  co_await whiteboardNotifierProvider(meetingId_)->store();  // afterwards the service takes nothing more
  afterEnd_ = std::move(next);
  const auto answer = co_await within(5s, details_->stopMeeting());
  gtk_widget_destroy(wait);
  const bool ended = answer && *answer;
  if (!ended) {
    afterEnd_.reset();
    showAppToast(root(), texts.room_unableToEndMeeting);
  }
  co_return ended;
}

void MeetingExit::goAway(std::string next, std::string reason) {
  // Often the media server is the first to tell of the end. Somebody who has ended the meeting knows why.
  if (afterEnd_) next = *afterEnd_, reason.clear();
  leaving_ = true;
  uncover();
  const auto router = router_;  // the page, and all that is in it, goes meanwhile
  GtkWidget* window = Layers::of(root()).root();
  roomReentryGuardProvider()->markLeft(meetingId_);
  hideRoomActionToast();
  leaveRoom();
  router->go(next.empty() ? locationAfterMeeting() : next);
  if (!reason.empty()) showAppToastUntilSeen(window, reason);
}

void MeetingExit::goToWaitingRoom(const RoomTicket& ticket) {
  leaving_ = true;
  uncover();
  roomReentryGuardProvider()->allowRejoin(meetingId_);
  ValueMap typed;
  if (ticket.passcode) typed["passcode"] = *ticket.passcode;
  if (ticket.participantName) typed["name"] = *ticket.participantName;
  router_->go("/room/" + meetingId_ + "/waiting", typed);
}

}  // namespace app
