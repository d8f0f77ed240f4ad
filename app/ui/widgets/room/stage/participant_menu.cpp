/*
 * Builds the menu for a person in the meeting and carries out what is chosen in it. When the menu
 * opens, participantActionFacts() gathers the present state, participantActions() turns it into
 * groups of actions, and labelOf() gives them their words. A choice goes to carryOut(), which
 * changes local settings at once or starts a task for whatever has to wait. Such tasks own copies
 * of their texts and hold the window by a mark, since tile and window may both go before the
 * answer comes, and most calls to the server end in report().
 */
#include "ui/widgets/room/stage/participant_menu.h"

#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "providers/auth/auth_provider.h"
#include "providers/devices/backgrounds_provider.h"
#include "providers/meetings/meeting_details_provider.h"
#include "providers/plan_limits_provider.h"
#include "providers/room/host_orders.h"
#include "providers/room/participant_requests_provider.h"
#include "providers/room/room_panels.h"
#include "services/api_error_text.h"
#include "ui/widgets/profile/avatar_picker.h"
#include "ui/widgets/room/chat/chat_panel.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/stage/participant_tile.h"

using namespace ui;

namespace app {

using enum ParticipantAction;

// Reads the providers afresh on every call and keeps nothing. The meeting's details are looked up
// by the uuid of the present room, so room state and details belong together.
ParticipantActionFacts participantActionFacts() {
  const RoomState& room = roomNotifierProvider()->state();
  return {.room = room,
          .coHosts = coHostProvider()->state(),
          .prefs = roomViewPrefsProvider()->state(),
          .recordings = localRecordingRoomProvider()->state(),
          .meeting = meetingDetailsNotifierProvider(room.meetingUuid)->state().meeting,
          .isSignedIn = authNotifierProvider()->state().user() != nullptr,
          .isBlurred = preMeetingPreferencesProvider()->state().backgroundEffect.type == BackgroundEffect::Type::blur,
          .planHasCoHosts = planAllowsCoHostProvider()->state(),
          .planHasLocalRecording = planAllowsLocalRecordingProvider()->state(),
          .hasBackgrounds = backgroundsOfferedProvider()->state()};
}

// There is no default case, so that the compiler can point to an action that was added without
// words.
const char* labelOf(ParticipantAction action) {
  switch (action) {
    case muteMyAudio:
      return texts.room_tileMuteMyAudio;
    case unmuteMyAudio:
      return texts.room_tileUnmuteMyAudio;
    // One's own camera and somebody else's share these words; carryOut() tells them apart.
    case stopMyVideo:
    case stopVideo:
      return texts.room_tileStopVideo;
    case startMyVideo:
      return texts.room_tileStartVideo;
    case blurBackground:
      return texts.room_tileBlurBackground;
    case removeBlur:
      return texts.room_tileRemoveBlur;
    case openVideoEffects:
      return texts.room_tileVideoEffectsSettings;
    case hideSelfView:
      return texts.room_tileHideSelfView;
    case showSelfView:
      return texts.room_tileShowSelfView;
    case rename:
      return texts.room_tileRename;
    case changePicture:
      return texts.room_tileEditProfilePicture;
    case pin:
      return texts.room_tilePin;
    case unpin:
      return texts.room_tileUnpin;
    case mute:
      return texts.room_tileMute;
    case unmute:
      return texts.room_unmute;
    case askToUnmute:
      return texts.room_tileAskToUnmute;
    case askToStartVideo:
      return texts.room_tileAskToStartVideo;
    case chat:
      return texts.room_chat;
    case makeCoHost:
      return texts.room_makeCoHost;
    case revokeCoHost:
      return texts.room_revokeCoHost;
    case allowLocalRecording:
      return texts.room_allowLocalRecording;
    case revokeLocalRecording:
      return texts.room_revokeLocalRecording;
    case remove:
      return texts.room_removeFromMeeting;
  }
  // Reached only by a value that is none of the listed actions.
  return "";
}

namespace {

/// Says in the meeting's window how a call has ended.
Task<void> report(WidgetMark window, Task<Result<>> call, std::string done, std::string failed) {
  // The task and both texts are taken by value: they live in this coroutine, while carryOut(),
  // which made them, has long returned.
  const auto result = co_await call;
  // The mark is asked again after the wait, because the window may have been closed meanwhile.
  // There is then nowhere to show a toast.
  if (!window.get()) co_return;
  if (!result) g_message("[room] %s: %s", failed.c_str(), result.error().message.c_str());
  // Reaching a limit of the plan is explained in the error's own words; other failures get the
  // text of the action, and their details go to the log.
  const bool isLimit = !result && result.error().code == "plan_limit";
  showAppToast(window.get(), result ? done : isLimit ? apiErrorText(result.error()) : failed);
}

// The name is for the texts, the identity is what the server is told. Both are copies, because the
// tile and its participant may be gone before the user answers.
Task<void> removeAfterAsking(WidgetMark window, std::string identity, std::string name) {
  const auto yes = co_await showAppConfirm(window.get(), {.title = texts.room_removeParticipantTitle,
                                                          .message = texts.room_removeParticipantMessage(name),
                                                          .confirmLabel = texts.room_removeConfirm,
                                                          .kind = AppModalKind::destructive});
  // Closing the question without an answer counts as a no.
  if (yes != true) co_return;
  const MeetingPass pass = roomNotifierProvider()->state().pass();  // it may have been renewed meanwhile
  co_await report(window, meetingRepositoryProvider()->kickParticipant(pass, identity),
                  texts.room_participantRemoved(name), texts.room_participantRemoveFailed(name));
}

// Used for the tile's menu and for changeDisplayName(), which differ only in the text shown on
// failure.
Task<void> renameMyself(WidgetMark window, std::string name, std::string failure) {
  const auto room = roomNotifierProvider();
  // Ties the dialog to the room: it is allowed only while the room is live, so nobody is left
  // typing a name for a meeting that has ended.
  const auto isInside = [room](GtkWidget* dialog, auto allow) { watch(dialog, room, &RoomState::isLive, allow); };
  const auto typed = co_await showAppTextInput(window.get(), {.label = texts.room_renameHint,
                                                              .maxLength = 100,
                                                              .title = texts.room_changeDisplayName,
                                                              .body = texts.room_displayNameHelper,
                                                              .icon = AppModalIcon::warning,
                                                              .initialValue = name,
                                                              .allowWhile = isInside});
  // A cancelled dialog and an unchanged name both end here without a request. Spaces around the
  // name do not make it a new one.
  if (!typed || trimmed(*typed) == name) co_return;
  const auto renamed = co_await room->updateDisplayName(*typed);
  // A guest has no account to keep the name, so it is stored on this device once the room has
  // accepted it. For a signed-in user nothing is stored here.
  if (renamed && !authNotifierProvider()->state().user()) storageServiceProvider()->setString(kGuestName, *typed);
  if (!renamed) g_warning("Failed to update display name: %s", renamed.error().message.c_str());
  // Only the toast depends on the window; renaming and storing are done by now, even if it has
  // been closed.
  if (window.get()) showAppToast(window.get(), renamed ? texts.room_displayNameUpdated : failure);
}

}  // namespace

// Does nothing while the room has no participant for the user. The task gets the outermost widget,
// as the one that was clicked may not last as long as the dialog.
void changeDisplayName(GtkWidget* context) {
  if (const auto self = roomNotifierProvider()->state().self())
    spawn(renameMyself(Layers::of(context).root().as<GtkWidget>(), displayNameOf(*self),
                       texts.room_unableToUpdateDisplayName));
}

void carryOut(ParticipantAction action, const media::ParticipantPtr& target, Component& owner) {
  // Marks the root of the layers instead of the owner, so that a result can still be shown when
  // the owner's tile has been removed.
  const WidgetMark window(Layers::of(owner.root()).root());
  const RoomState& room = roomNotifierProvider()->state();
  // A copy, since the room's state can change while the calls below are on their way.
  const MeetingPass pass = room.pass();
  const auto meetings = meetingRepositoryProvider();
  const auto requests = participantRequestsProvider();
  // The name is a copy, the identity a reference into the target. That is enough within this
  // function; a task that goes on longer must take its own copy, as removeAfterAsking() does.
  const std::string name = displayNameOf(*target), &identity = target->identity;
  // Somebody without a chat id gets an empty canonical id here, and chat, co-host and recording
  // actions pass it on as it is.
  const MeetingMember member{
      .canonicalId = chatIdOf(*target).value_or(""), .livekitIdentity = identity, .displayName = name};
  // Captures by reference, which holds because it is called before carryOut() returns. It must not
  // be stored or handed to a task.
  const auto tell = [&](Task<Result<>> call, const std::string& done, const std::string& failed) {
    spawn(report(window, std::move(call), done, failed));
  };
  // For requests to other people, which say at once whether they were sent. Success means that the
  // question went out, not that the person agreed.
  const auto asked = [&](bool isSent, const std::string& done) {
    showAppToast(owner.root(), isSent ? done : texts.room_askFailed(name));
  };
  switch (action) {
    case muteMyAudio:
      // The four tasks for microphone and camera, and the one for blur, are given the owner itself
      // instead of the window's mark.
      return spawn(turnOffMicrophone(owner));
    case unmuteMyAudio:
      return spawn(turnOnMicrophone(owner));
    case stopMyVideo:
      return spawn(turnOffCamera(owner));
    case startMyVideo:
      return spawn(turnOnCamera(owner));
    case blurBackground:
    case removeBlur:
      // One task for both directions: true when blur was chosen, false when it is to be removed.
      return spawn(blurMyBackground(owner, action == blurBackground));
    case openVideoEffects:
      return roomPanelsProvider(room.meetingUuid)->openBeside(RoomPanel::settings, "video");
    case hideSelfView:
    case showSelfView:
      // The setting can only be toggled, and it may have changed while the menu was open. Toggling
      // only when it differs from the wish keeps "hide" from showing the picture again.
      if (roomViewPrefsProvider()->state().hideSelfView != (action == hideSelfView))
        roomViewPrefsProvider()->toggleHideSelfView();
      return;
    case rename:
      return spawn(renameMyself(window, name, texts.room_renameFailed));
    case changePicture:
      return spawn(changeProfilePicture(Layers::of(window.get())));
    case pin:
      // The same care as above: a second toggle would unpin somebody who has been pinned
      // meanwhile.
      if (!roomViewPrefsProvider()->state().isPinned(identity)) roomViewPrefsProvider()->togglePin(identity);
      return;
    case unpin:
      return roomViewPrefsProvider()->unpin(identity);
    case mute:
      // Muting and stopping the video go through the host's orders, while unmuting below is a
      // direct call to the repository.
      return tell(hostOrdersProvider()->turnOff(*target, media::Source::microphone), texts.room_participantMuted(name),
                  texts.room_participantMuteFailed(name));
    case unmute:
      // The false asks for the opposite of muting.
      return tell(meetings->muteParticipant(pass, identity, false), texts.room_participantUnmuted(name),
                  texts.room_participantUnmuteFailed(name));
    case askToUnmute:
      return asked(requests->askToUnmute(identity), texts.room_askToUnmuteSent(name));
    case stopVideo:
      return tell(hostOrdersProvider()->turnOff(*target, media::Source::camera),
                  texts.room_participantVideoStopped(name), texts.room_participantVideoStopFailed(name));
    case askToStartVideo:
      return asked(requests->askToStartVideo(identity), texts.room_askToStartVideoSent(name));
    case chat:
      return openChatWith(room.meetingUuid, member.canonicalId);
    case makeCoHost:
      // Co-hosts are kept by meeting id, so the id is enough here; the recording calls below take
      // the whole pass.
      return tell(meetings->grantCoHost(pass.meetingId, member), texts.room_coHostGranted(name),
                  texts.room_coHostFailed);
    case revokeCoHost:
      return tell(meetings->revokeCoHost(pass.meetingId, member.canonicalId), texts.room_coHostRevoked(name),
                  texts.room_coHostFailed);
    case allowLocalRecording:
      return tell(meetings->permitLocalRecording(pass, member), texts.room_localRecordingPermitted(name),
                  texts.room_localRecordingPermissionFailed);
    case revokeLocalRecording:
      return tell(meetings->revokeLocalRecording(pass, member.canonicalId),
                  texts.room_localRecordingPermissionRevoked(name), texts.room_localRecordingPermissionFailed);
    case remove:
      // The one choice that asks for confirmation before anything is sent.
      return spawn(removeAfterAsking(window, identity, name));
  }
}

// Keeps a reference to the owner for as long as the button lives, which is why the button has to
// be a part of it.
El participantMenuButton(Component& owner, std::function<media::ParticipantPtr()> target, const char* css) {
  const auto items = [target] {
    std::vector<MenuItem<ParticipantAction>> all;
    // Each group after the first rows starts with a divider: groups of 2 and 3 actions give one
    // above the third row. An empty group adds neither rows nor a divider.
    for (const auto& group : participantActions(*target(), participantActionFacts()))
      for (const auto& offered : group)
        all.push_back({offered.action,
                       labelOf(offered.action),
                       "",
                       {.destructive = offered.action == remove,
                        .enabled = offered.enabled,
                        .divider = &offered == &group.front() && !all.empty()}});
    return all;
  };
  // The target is asked for again when a choice is made, so the action meets the participant as
  // they are then, not as they were when the menu opened.
  return anchoredMenuButton(iconButton("more_vert", texts.room_more, css, nullptr, 18), items,
                            [&owner, target](ParticipantAction action) { carryOut(action, target(), owner); },
                            {.css = "room-menu", .minWidth = 205});
}

}  // namespace app
