/*
 * Leads from a press of the share button to a running share, a change of it, or its end.
 * `shareScreen` first deals with a share of the user's own, then checks the connection, the
 * permission and whoever else is sharing. `beginShare` lets the user choose a surface and starts
 * it, and `shareInsteadOf` afterwards stops the share it replaces. Room state is read again after
 * waiting, since it may have changed meanwhile.
 */
#include "ui/widgets/room/screen_share/screen_sharing.h"

#include <gdk/gdkx.h>

#include "data/repositories/meeting_repository.h"
#include "media/capture/desktop_share.h"
#include "providers/preferences/screen_share_prefs_provider.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/screen_share/surface_list.h"
#include "ui/widgets/room/stage/participant_tile.h"

using namespace ui;

namespace app {

using media::Source;

// A host passes at once. For others, what isn't known yet doesn't forbid: without meeting details,
// or without the user among the participants, that part of the test counts as allowed.
bool mayShareScreen(const RoomState& room, const std::set<std::string>& coHosts, const MeetingDetailsState& details) {
  if (isEffectiveHost(room, coHosts)) return true;
  const bool allowed = !details.meeting || details.meeting->participantScreenShareOn;
  return allowed && (!room.self() || room.self()->permissions.allows(Source::screen));
}

Task<std::optional<media::Surface>> askForSurface(El context, std::vector<media::Surface> surfaces) {
  const auto build = [&](Close<media::Surface> close) {
    return appModal({.title = texts.room_shareScreen,
                     .content = make<SurfaceList>(std::move(surfaces), close),
                     .actions = {appModalSecondaryButton([close] { close(std::nullopt); })}});
  };
  // Waiting here keeps this coroutine alive, and with it the list of surfaces to which `build`
  // holds a reference.
  co_return co_await showAppModal<media::Surface>(context, build);
}

enum class ShareChoice { another, stop };

static Task<std::optional<ShareChoice>> askAboutOwnShare(El button) {
  std::vector<MenuItem<ShareChoice>> choices = {
      {ShareChoice::another, texts.room_switchScreen, "desktop_windows", {.subtitle = texts.room_switchScreenSubtitle}},
      {ShareChoice::stop, texts.room_stopSharing, "stop_circle", {.destructive = true}}};
  co_return co_await showAnchoredMenu(button, std::move(choices), {.gap = 10, .css = "room-menu"});
}

static Task<bool> askToTakeOver(El context, std::string name) {
  const auto yes = co_await showAppConfirm(context, {.title = texts.room_shareTakeOverTitle,
                                                     .message = texts.room_shareTakeOverBody(name),
                                                     .confirmLabel = texts.room_shareTakeOverConfirm});
  // A question closed without an answer is not a yes.
  co_return yes == true;
}

// Ends quietly if the user picks no surface. The start may return a participant who was sharing
// first, and the toast then names that one.
static Task<void> beginShare(Component& owner, std::string insteadOf) {
  const auto room = roomNotifierProvider();
  media::ParticipantPtr faster;
  if (media::isXWayland()) {  // there, the desktop asks what to share: only it sees other programs
    const auto window = gdk_x11_window_get_xid(gtk_widget_get_window(gtk_widget_get_toplevel(owner.root())));
    faster = co_await room->startPickedScreenShare(window, std::move(insteadOf));
  } else {
    auto surfaces = media::surfaces();
    // Moves the windows to the front and keeps the order within both groups: screen 1, screen 2,
    // window A, window B becomes window A, window B, screen 1, screen 2. Without any window, the
    // list stays as it is.
    if (screenSharePrefsProvider()->state().preferWindowShare)  // the screens are listed first
      std::ranges::rotate(surfaces, std::ranges::find(surfaces, false, &media::Surface::isScreen));
    const auto surface = co_await askForSurface(owner.root(), std::move(surfaces));
    if (surface) faster = co_await room->startScreenShare(*surface, std::move(insteadOf));
  }
  if (faster) showAppToast(owner.root(), texts.room_shareBusy(displayNameOf(*faster)));
}

/// The other share ends only once the user's own is on, so that people always see something.
static Task<void> shareInsteadOf(Component& owner, std::string identity, const char* failure) {
  co_await runRoomAction(owner, beginShare(owner, identity), failure);
  const RoomState& room = roomNotifierProvider()->state();
  // The user may have chosen nothing, or the start may have failed; then the other share must go
  // on. It may also have ended by itself, and then there is nothing to stop.
  if (!room.isScreenShareEnabled() || !std::ranges::count(room.screenSharers, identity)) co_return;
  const auto stopped = co_await meetingRepositoryProvider()->stopParticipantScreenShare(room.pass(), identity);
  if (!stopped) showAppToast(owner.root(), texts.room_shareTakeOverFailed);
}

/// Ends once something is chosen. The others may see it much later, and until then the button has to serve to stop.
static Future<void> untilShared(Task<void> sharing) {
  const Completer<void> begun;
  // Takes everything as arguments and captures nothing: the coroutine outlives this lambda, and
  // only its arguments are kept in its own frame.
  const auto follow = [](Task<void> sharing, Completer<void> begun) -> Task<void> {
    // The subscription lives as long as the coroutine, so it listens until the sharing has ended.
    const auto seen = roomNotifierProvider()->listen([begun](const RoomState& room) {
      if (room.screenWanted) begun.complete();
    });
    co_await sharing;
    // Also reached when nothing was chosen or the start failed; without it, the caller would wait
    // forever.
    begun.complete();
  };
  spawn(follow(std::move(sharing), begun));
  return begun.future();
}

// Refusals are told in a toast and end the way here. Only a host gets to take over from somebody
// else, and only after a confirmation.
Task<void> shareScreen(Component& owner, El button, std::string meetingId) {
  const auto room = roomNotifierProvider();
  const char* failure = media::isXWayland() ? texts.room_desktopSharesNoScreen : texts.room_unableToStartScreenShare;
  // What the user wants counts, not what is already on, so a share that is still starting can be
  // stopped too.
  if (room->state().screenWanted) {
    const auto choice = co_await askAboutOwnShare(button);
    if (choice == ShareChoice::stop)
      co_await runRoomAction(owner, room->stopScreenShare(), texts.room_unableToStopScreenShare);
    if (choice == ShareChoice::another)
      spawn(runRoomAction(owner, beginShare(owner, ""), failure));  // the button serves to stop meanwhile
    co_return;
  }
  const auto say = [&](const std::string& text) { showAppToast(owner.root(), text); };
  if (room->state().phase != RoomState::Phase::connected) co_return say(texts.room_unableToStartScreenShare);
  if (!mayShareScreen(room->state(), coHostProvider()->state(), meetingDetailsNotifierProvider(meetingId)->state()))
    co_return say(texts.room_shareDisabledByHost);
  // Stays empty if nobody else shares; otherwise it is the identity whose share ends after the
  // user's own has begun.
  std::string insteadOf;
  if (const auto other = room->state().otherScreenSharer()) {
    const std::string name = displayNameOf(*other);
    if (!isEffectiveHost(room->state(), coHostProvider()->state())) co_return say(texts.room_shareBusy(name));
    if (!co_await askToTakeOver(owner.root(), name)) co_return;
    insteadOf = other->identity;
  }
  Task<void> sharing = shareInsteadOf(owner, insteadOf, failure);
  // The desktop's question may lie behind the meeting by now. A second press asks anew, in front of it.
  if (media::isXWayland()) co_return spawn(std::move(sharing));
  // Returns as soon as the share is wanted, while the rest of the work goes on by itself.
  co_await untilShared(std::move(sharing));
}

}  // namespace app
