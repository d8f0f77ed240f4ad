/*
 * Brings the user into the meeting and back into it after a lost connection. The constructor
 * starts connecting and then only watches: follow() compares each state of the room with the one
 * before and either finishes the entry, obeys a failure or starts to reconnect. obey() turns a
 * failure into a question or a way out. Two flags hold all this in check: asking_ while a dialog
 * is open, and the exit's isLeaving(), after which nothing may pull the user back.
 */
#include "ui/pages/room/meeting_entry.h"

#include "core/utils/server_time.h"
#include "core/utils/window_activity.h"
#include "l10n/dates.h"
#include "providers/auth/pending_join_provider.h"
#include "services/wake_up.h"
#include "ui/widgets/room/passcode_dialog.h"

using namespace ui;

namespace app {

using Phase = RoomState::Phase;

// Stands for one session of the meeting. It is empty while the meeting isn't running, so a start
// left over from before isn't taken for a current one.
static std::optional<Time> sessionStart(const MeetingDetailsState& details) {
  return details.isStarted() ? details.meeting->actualStartTime : std::nullopt;
}

MeetingEntry::MeetingEntry(El page, RoomTicket ticket, MeetingExit& exit) : ticket_(std::move(ticket)), exit_(exit) {
  setRoot(page);
  typedPasscode_->set(ticket_.passcode.value_or(""));
  // Not awaited: success and failure both arrive through follow().
  spawn(room_->connect(ticket_));
  watch(root(), room_, [this](const RoomState& room) { follow(room); });
  watch(root(), webSocketNotifierProvider(), [this](const WebSocketState& channel) {
    // The channel closes when the user's session ends. The meeting goes on, as it has a token of its own.
    const bool isClosed = channel.phase == WebSocketState::Phase::disconnected;
    // Reopened only from inside the meeting, as openChannel() needs the token, and not while
    // leaving, when the channel is meant to close.
    if (isClosed && room_->state().phase == Phase::connected && !exit_.isLeaving()) openChannel();
  });
  const auto title = [](const MeetingDetailsState& details) { return details.meeting ? details.meeting->title : ""; };
  watch(root(), details_, title, [this](const std::string&) {
    // The title can arrive or change after the user has got in, and the list of recent meetings
    // should have it.
    if (wasInside_) remember();
  });
  // The meeting has ended and begun again meanwhile, perhaps for other people: nobody joins it without asking for it.
  watch(root(), details_, sessionStart, [this](const std::optional<Time>& start) {
    // If the connection was lost in the session that began at 10:00 and the details now say 11:00,
    // the user is treated as if the host had ended the meeting. With either start unknown nothing
    // can be compared, and nothing happens.
    if (start && lostSession_ && start != lostSession_ && !exit_.isLeaving()) obey({.code = "meeting_ended_by_host"});
  });
  watch(root(), wakeUpProvider(), [this](int) { comeBack(); });
  watch(root(), windowHiddenProvider(), [this](bool hidden) {
    if (!hidden) comeBack();
  });
}

void MeetingEntry::follow(const RoomState& room) {
  // Stored before anything else, so that each early return below still leaves the right state to
  // compare with next time.
  const RoomState former = std::exchange(former_, room);
  if (room.phase == Phase::connected && former.phase != Phase::connected) onConnected();
  // Noted on the way out of the connected phase, for the watch on sessionStart to compare with
  // later.
  if (room.phase != Phase::connected && former.phase == Phase::connected)
    lostSession_ = sessionStart(details_->state());
  if (exit_.isLeaving()) return;
  // Only a failure that differs from the last state's is obeyed, or any other change of the room
  // would repeat the question or the exit.
  if (room.failure && room.failure != former.failure && ruleFor(*room.failure).isAlwaysTerminal())
    return obey(*room.failure);
  // The media client has given up.
  if (former.isLive()) comeBack();
}

void MeetingEntry::onConnected() {
  reconnect_->stop();
  openChannel();
  // Happens on the first connection only. Reconnecting doesn't add the meeting again.
  if (!std::exchange(wasInside_, true)) remember();  // also without its title: the user may leave at once
}

void MeetingEntry::openChannel() {
  // There must be a token: both callers run only when the room is connected.
  const LiveKitTokenResponse& token = *room_->state().token;
  webSocketNotifierProvider()->connect(
      {.chatToken = token.chatToken.value_or(""),
       .guestName = token.participantName.value_or(ticket_.participantName.value_or("")),
       .meetingId = ticket_.meetingUuid,
       .participantId = token.participantId.value_or("")});
}

void MeetingEntry::remember() {
  const auto& meeting = details_->state().meeting;
  storageServiceProvider()->addRecentMeeting(
      {.meetingUuid = ticket_.meetingUuid,
       .publicJoinId = meeting ? std::optional(meeting->publicJoinId()) : std::nullopt,
       .title = meeting && !meeting->title.empty() ? meeting->title : texts.room_untitledMeeting,
       .joinedAt = std::chrono::system_clock::now(),
       .wasGuest = !authNotifierProvider()->state().user(),
       .guestDisplayName = ticket_.participantName});
}

// ---- What stands between the user and the meeting

void MeetingEntry::obey(const ApiException& failure) {
  // Comes first, so that no attempt to reconnect goes on behind a dialog or after the user has
  // been sent away.
  reconnect_->stop();
  switch (ruleFor(failure).reason) {
    case RoomFailure::passcodeRequired:
      return spawn(askForPasscode());
    case RoomFailure::alreadyJoined:
      return spawn(askToTakeOver(failure));
    case RoomFailure::waitingRoomRequired:
      return exit_.goToWaitingRoom(ticket_);
    case RoomFailure::authenticationRequired:
      // Noted before the page is left, with the passcode, so that the join can go on after signing
      // in.
      joinAfterSignIn(ticket_.meetingUuid, ticket_.passcode.value_or(""));
      return exit_.goAway("/login", textOf(failure));
    default:
      return exit_.goAway("", textOf(failure));
  }
}

Task<void> MeetingEntry::askForPasscode() {
  // One question at a time. The flag also keeps comeBack() from reconnecting while the user is
  // still thinking.
  if (std::exchange(asking_, true)) co_return;
  const auto passcode = co_await showPasscodeDialog(root(), ticket_.meetingUuid);
  asking_ = false;
  // Closing the dialog without a passcode means giving up the meeting.
  if (!passcode) co_return exit_.goAway();
  typedPasscode_->set(*passcode);
  co_await room_->retryJoinWithPasscode(*passcode);
}

// The refusal is taken by value: the coroutine reads it after obey() has returned, when a
// reference into the room's state might no longer hold.
Task<void> MeetingEntry::askToTakeOver(ApiException refusal) {
  if (std::exchange(asking_, true)) co_return;
  const auto field = [&](const char* name) {
    // A field that is missing or isn't a text reads as empty, which below leads to the general
    // device name and to the message without a time.
    const auto* text = refusal.fields.get<std::string>(name);
    return text ? *text : "";
  };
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
  if (yes != true) co_return exit_.goAway();
  co_await room_->retryJoinWithTakeover();
}

// ---- Coming back

void MeetingEntry::rejoin() {
  // Asked for by hand. There is nothing to do if the user is inside or already on the way.
  if (room_->state().isLive() || room_->state().phase == Phase::connecting) return;
  showAppToast(root(), texts.room_tryingRejoin);
  reconnect_->restart();
}

void MeetingEntry::comeBack() {
  const Phase phase = room_->state().phase;
  const auto& failure = room_->state().failure;
  // Waking up or showing the window again also leads here, so each reason to stay out is checked:
  // the user is leaving, a question is open, or the failure doesn't allow a return.
  if (exit_.isLeaving() || asking_ || (failure && !ruleFor(*failure).allowsComingBack())) return;
  // In any other phase the room is connected or still busy, and a second attempt would get in its
  // way.
  if (phase == Phase::error || phase == Phase::disconnected) reconnect_->start();
}

}  // namespace app
