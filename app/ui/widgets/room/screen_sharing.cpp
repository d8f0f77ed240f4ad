/*
 * Takes a press on the share button all the way to a running share. shareScreen() offers a menu if
 * the user shares already, and otherwise checks the connection, the right to share and whether
 * somebody else does. Then the user picks a surface, and runRoomAction() carries out the start
 * with the words for a failure. The room can change during each wait, so its state is read anew
 * after the picker.
 */
#include "ui/widgets/room/screen_sharing.h"

#include <gdk/gdkx.h>

#include "media/capture/desktop_share.h"
#include "providers/screen_share_prefs_provider.h"
#include "ui/widgets/room/participant_tile.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/surface_list.h"

using namespace ui;

namespace app {

using media::Source;

// A host by isEffectiveHost() passes before anything else is looked at. For others, the meeting's
// switch and their own permission must both allow it. What isn't known counts as allowed: details
// without a meeting, or a room without the user in it.
bool mayShareScreen(const RoomState& room, const std::set<std::string>& coHosts, const MeetingDetailsState& details) {
  if (isEffectiveHost(room, coHosts)) return true;
  const bool allowed = !details.meeting || details.meeting->participantScreenShareOn;
  return allowed && (!room.self() || room.self()->permissions.allows(Source::screen));
}

/// Null: nobody else shares.
static const media::Participant* otherSharer(const RoomState& room) {
  const auto sharer = activeScreenSharer(room.participants, room.currentScreenSharer());
  return sharer && !sharer->isLocal ? sharer.get() : nullptr;
}

Task<std::optional<media::Surface>> askForSurface(El context, std::vector<media::Surface> surfaces) {
  // It takes the surfaces by reference and moves them out, so it can fill only one dialog. The
  // co_await below keeps them alive until that dialog has its answer.
  const auto build = [&](Close<media::Surface> close) {
    return appModal({.title = texts.room_shareScreen,
                     .content = make<SurfaceList>(std::move(surfaces), close),
                     .actions = {appModalSecondaryButton([close] { close(std::nullopt); })}});
  };
  co_return co_await showAppModal<media::Surface>(context, build);
}

enum class ShareChoice { another, stop };

Task<void> shareScreen(Component& owner, El button, std::string meetingId) {
  const auto room = roomNotifierProvider();
  const auto say = [&](const std::string& text) { showAppToast(owner.root(), text); };
  if (room->state().isScreenShareEnabled()) {
    std::vector<MenuItem<ShareChoice>> choices = {
        {ShareChoice::another,
         texts.room_switchScreen,
         "desktop_windows",
         {.subtitle = texts.room_switchScreenSubtitle}},
        {ShareChoice::stop, texts.room_stopSharing, "stop_circle", {.destructive = true}}};
    const auto choice = co_await showAnchoredMenu(button, std::move(choices), {.gap = 10, .css = "room-menu"});
    if (choice == ShareChoice::stop)
      co_await runRoomAction(owner, room->stopScreenShare(), texts.room_unableToStopScreenShare);
    // Only a switch to another surface goes on to the pickers below, and the present share runs on
    // meanwhile.
    if (choice != ShareChoice::another) co_return;
  } else {
    if (room->state().phase != RoomState::Phase::connected) co_return say(texts.room_unableToStartScreenShare);
    if (!mayShareScreen(room->state(), coHostProvider()->state(), meetingDetailsNotifierProvider(meetingId)->state()))
      co_return say(texts.room_shareDisabledByHost);
    if (const auto* other = otherSharer(room->state())) co_return say(texts.room_shareBusy(displayNameOf(*other)));
  }
  if (media::isXWayland()) {  // there, only the desktop itself sees what others show
    const auto window = gdk_x11_window_get_xid(gtk_widget_get_window(gtk_widget_get_toplevel(owner.root())));
    auto start = runRoomAction(owner, room->startPickedScreenShare(window), texts.room_desktopSharesNoScreen);
    if (!room->state().isScreenShareEnabled()) co_return co_await start;
    co_return spawn(std::move(start));  // the button serves to stop meanwhile
  }
  auto surfaces = media::surfaces();
  // Both groups keep their own order: screen 1, window A, screen 2, window B becomes window A,
  // window B, screen 1, screen 2.
  if (screenSharePrefsProvider()->state().preferWindowShare)
    std::ranges::stable_partition(surfaces, [](const media::Surface& each) { return !each.isScreen; });
  const auto surface = co_await askForSurface(owner.root(), std::move(surfaces));
  if (!surface) co_return;
  // Asked again after the picker, because the user's own share may have ended while it was open.
  // Then this is a new start, and somebody else's share stands in its way once more.
  const bool isShown = room->state().isScreenShareEnabled();
  const auto* faster = isShown ? nullptr : otherSharer(room->state());  // who was choosing at the same time
  if (faster) co_return say(texts.room_shareBusy(displayNameOf(*faster)));
  auto start = runRoomAction(owner, room->startScreenShare(*surface), texts.room_unableToStartScreenShare);
  if (!isShown) co_return co_await start;
  spawn(std::move(start));  // the button serves to stop meanwhile
}

}  // namespace app
