/*
 * Puts together the participants panel: the waiting room, for hosts the people still missing, the
 * list of those in the meeting, and buttons for inviting and muting. refresh() follows the room
 * and the co-hosts and adjusts heading, buttons and rows. The rows pass their actions to this
 * panel, which outlasts them when the list scrolls. What concerns everybody at once goes through
 * carryOut() or muteAll(), which also tell the user how it went.
 */
#include "ui/widgets/room/panels/participants_panel.h"

#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/room/panels/not_here_yet_section.h"
#include "ui/widgets/room/panels/panel_people.h"
#include "ui/widgets/room/panels/participant_row.h"
#include "ui/widgets/room/panels/waiting_room_section.h"
#include "ui/widgets/room/room_action.h"

using namespace ui;

namespace app {

ParticipantsPanel::ParticipantsPanel(const RoomPanelPlace& place) : meetingId_(place.meetingId) {
  heading_ = text("", "people-heading");
  muteAll_ = button(texts.room_muteAll, "panel-action", [this] { return muteAll(); }).id("mute-all");
  unmuteMe_ = button(texts.room_unmuteMe, "panel-action", [this] { return turnOnMicrophone(*this); }).id("unmute-me");
  const auto invite = [this] { showShareMeetingDialog(root(), meetingId_); };
  const El actions = row(12, {button(texts.room_invite, "panel-action", invite).id("invite"), muteAll_, unmuteMe_})
                         .css("panel-actions");
  // The visible buttons get equal widths; GTK gives hidden ones no share.
  gtk_box_set_homogeneous(actions.as<GtkBox>(), TRUE);

  const El menuButton = anchoredMenuButton(
      iconButton("more_horiz", texts.commonMore, "", nullptr, 20).id("people-menu"), [this] { return menu(); },
      [this](ForAll choice) { return carryOut(choice); }, {.css = "room-menu", .minWidth = 205});
  const El list = panelScroll(people_->root());
  // The sections above the list grow and shrink and push it up or down. The rows get moved_ as
  // well, so that they can ignore a press just after that.
  followMoves(list, moved_);
  setRoot(make<RoomSidePanel>(RoomSidePanel::Parts{
                                  .title = texts.room_participants,
                                  .onClose = place.close,
                                  .headerAction = menuButton,
                                  .body = column(0, {make<WaitingRoomSection>(meetingId_), missing_, heading_, list}),
                                  .footer = actions,
                              })
              .id("participants-panel"));
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), coHosts_, follow);
  watch(root(), room_, follow);
}

void ParticipantsPanel::refresh() {
  const RoomState& room = room_->state();
  const bool isHost = isEffectiveHost(room, coHosts_->state());
  // The section is made or dropped only when the role changes. Other updates leave it in place,
  // with its scroll position and focus.
  if (std::exchange(isHost_, isHost) != isHost) {
    missing_.clear();
    if (isHost) missing_.add(make<NotHereYetSection>(meetingId_));  // others may not know who is invited
  }
  heading_.text(countedHeading(texts.room_inTheMeeting, room.participants.size()));
  muteAll_.visible(isHost);
  // Reads isHost_, so it must come after the exchange above.
  unmuteMe_.visible(mayUnmuteMyself());
  std::vector<std::string> identities;
  for (const auto& participant : room.participants) identities.push_back(participant->identity);
  // Identities serve as keys, so an update to a participant goes to the row that watches the room
  // and needs no new list item.
  showItems(*people_, std::move(identities), std::identity(),
            [this](const std::string& identity) { return make<ParticipantRow>(identity, *this, moved_); });
}

/// Hosts have enough buttons here: theirs is in their row.
bool ParticipantsPanel::mayUnmuteMyself() const {
  const RoomState& room = room_->state();
  // The button goes as soon as the microphone is wanted, and isn't offered to somebody who may not
  // publish sound.
  return room.self() && !isHost_ && !room.microphoneWanted && room.mayPublish(media::Source::microphone);
}

std::vector<MenuItem<ParticipantsPanel::ForAll>> ParticipantsPanel::menu() const {
  const RoomViewPrefs& prefs = prefs_->state();
  std::vector<MenuItem<ForAll>> items;
  // These two lines act on other people and are for hosts; the two below change just the user's
  // own view.
  if (isHost_) items = {{ForAll::mute, texts.room_askToMuteAll}, {ForAll::askForVideo, texts.room_askToStartVideoAll}};
  items.push_back(
      {ForAll::toggleNonVideo, prefs.hideNonVideo ? texts.room_tileShowNonVideo : texts.room_tileHideNonVideo});
  // Stays in the menu without pins too, but disabled.
  items.push_back({ForAll::clearPins, texts.room_removeMultiPin, "", {.enabled = !prefs.pinnedIdentities.empty()}});
  return items;
}

Task<void> ParticipantsPanel::carryOut(ForAll choice) {
  switch (choice) {
    case ForAll::mute:
      co_return co_await muteAll();
    case ForAll::askForVideo:
      // The notice appears only if the request reports success; otherwise nothing is shown.
      if (requests_->askAllToStartVideo()) showAppToast(root(), texts.room_askedAllToStartVideo);
      break;
    case ForAll::toggleNonVideo:
      prefs_->toggleHideNonVideo();
      break;
    case ForAll::clearPins:
      prefs_->clearPin();
      showAppToast(root(), texts.room_pinsCleared);
  }
}

Task<void> ParticipantsPanel::muteAll() {
  // Used by the button and by the menu, so both give the same notice for success or failure.
  const auto done = co_await hostMutes_->muteAll();
  showAppToast(root(), done ? texts.room_allParticipantsMuted : texts.room_failedToMuteAll);
}

}  // namespace app
