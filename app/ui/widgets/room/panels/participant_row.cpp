/*
 * Shows one participant and keeps the row in step with the room, the co-hosts and the raised
 * hands. Each change runs refresh(), which looks the person up by identity and updates name, signs
 * and the two device buttons. offer() stores what a device button may do at the moment, and a
 * press carries out that stored action through the panel. Presses are ignored shortly after the
 * row, the list or the action has changed.
 */
#include "ui/widgets/room/panels/participant_row.h"

#include "toolkit/widgets/animations.h"
#include "ui/widgets/room/panels/panel_people.h"
#include "ui/widgets/room/stage/participant_menu.h"
#include "ui/widgets/room/stage/participant_tile.h"
#include "ui/widgets/room/stage/participant_visibility.h"

using namespace ui;

namespace app {

constexpr int kIconSize = 20;

ParticipantRow::ParticipantRow(std::string identity, Component& panel, const Unseen& listMoved)
    : identity_(std::move(identity)), panel_(panel), listMoved_(listMoved) {
  avatar_ = row(0).align(kStart, kCenter);
  name_ = text("");
  role_ = text("", "person-role");
  sharing_ = icon("present_to_all", kIconSize).css("person-sharing").tooltip(texts.room_sharing);
  hand_ = icon("back_hand-fill", kIconSize).css("person-hand").id("hand");
  const auto deviceButton = [this](Device& device, const char* id) {
    const auto press = [this, &device] {
      // The guards cover different moves: change is for an action that has just become another
      // one, moved_ for this row within the list, and listMoved_ for the whole list.
      if (device.action && !device.change && !moved_ && !listMoved_)
        carryOut(*device.action, room_->state().find(identity_), panel_);
    };
    return device.button = iconButton("", "", "person-device", press, kIconSize).id(id);
  };
  // Asked for anew by the menu button, so it gets the participant of the latest refresh().
  const auto target = [this] { return shown_; };
  setRoot(row(4, {avatar_, column(0, {name_, role_}).css("person-name").expand().align(kFill, kCenter), sharing_, hand_,
                  deviceButton(microphone_, "person-microphone"), deviceButton(camera_, "person-camera"),
                  participantMenuButton(panel_, target, "person-device").id("person-menu")})
              .css("person-row"));
  followMoves(root(), moved_);
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), coHosts_, follow);
  watch(root(), raisedHandsProvider(), follow);
  watch(root(), localHandRaisedProvider(), follow);
  watch(root(), room_, follow);
}

void ParticipantRow::refresh() {
  const auto participant = room_->state().find(identity_);
  if (!participant) return;  // the row goes with them
  // Must be set before the show functions run, because offer() reads shown_ without a check.
  const auto former = std::exchange(shown_, participant);
  // The avatar is built anew only for a new name; its colour comes from the identity, which stays
  // the same.
  if (!former || former->name != participant->name)
    avatar_.clear().add(personAvatar(displayNameOf(*participant), identity_, participant->isPhone));
  const auto facts = participantActionFacts();
  sharing_.visible(std::ranges::count(room_->state().screenSharers, identity_) > 0);
  hand_.visible(raisedHandsProvider()->state().contains(identity_) ||
                (participant->isLocal && localHandRaisedProvider()->state()));
  // Comes after the lines for sharing_ and hand_, because showName() reads from their visibility
  // what to say.
  showName(*participant);
  showMicrophone(*participant, facts);
  showCamera(*participant, facts);
}

void ParticipantRow::showName(const media::Participant& participant) {
  const std::string name = displayNameOf(participant);
  // The host is asked for first, so a host who also counts as a moderator gets the host badge.
  const char* role = isHost(participant)                           ? texts.meeting_host
                     : isModerator(participant, coHosts_->state()) ? texts.room_coHostBadge
                                                                   : "";
  name_.text(participant.isLocal ? texts.room_youLabel(name) : name);
  role_.text(role).visible(*role != 0);

  // Puts the whole row into one label for screen readers. It starts from the text just shown, so
  // the wording for oneself is included. A muted guest called Ana with a raised hand gives "Ana,
  // ✋" and then the word for muted.
  std::string said = gtk_label_get_text(name_.as<GtkLabel>());
  const auto add = [&](bool isSo, const char* word) { said += isSo ? ", " + std::string(word) : ""; };
  add(*role != 0, role);
  add(gtk_widget_get_visible(sharing_), texts.room_sharing);
  add(gtk_widget_get_visible(hand_), "✋");
  add(isMuted(participant), texts.room_tileMuted);
  root().label(said);
}

void ParticipantRow::offer(Device& device, const std::optional<OfferedAction>& offered) {
  // An action that is offered but not enabled counts as none, which leaves the button as a mere
  // sign.
  const auto former =
      std::exchange(device.action, offered && offered->enabled ? std::optional(offered->action) : std::nullopt);
  // If the button offered to mute and the person has just muted themselves, a press meant for the
  // old action would do something else. One's own devices are left out, so they can be switched
  // again at once. A first action needs no pause, as there was none before it.
  if (former && former != device.action && !shown_->isLocal) device.change.begin();
  const std::string name = device.action ? labelOf(*device.action) : "";
  device.button.label(name).tooltip(name).enabled(device.action.has_value());
}

void ParticipantRow::showMicrophone(const media::Participant& participant, const ParticipantActionFacts& facts) {
  offer(microphone_, microphoneAction(participant, facts));
  const bool isSpeaking = showsAsSpeaking(participant);
  microphone_.button.css("off", isMuted(participant)).css("speaking", isSpeaking);
  if (!isSpeaking) {
    // The timer has to stop before the icon is set, or its next step would put a level icon over
    // it.
    voice_.stop();
    microphone_.button.icon(isMuted(participant) ? "mic_off" : "mic");
  } else if (!voice_.running()) {
    // Only if the timer isn't running, so that updates during speech don't push the animation
    // ahead.
    showVoice();
  }
}

/// Up and down, as long as somebody speaks.
void ParticipantRow::showVoice() {
  // Ends on 2 because the next round begins with 1. Eight steps of 150 ms make a round of 1.2
  // seconds.
  static constexpr int kLevels[] = {1, 2, 3, 4, 5, 4, 3, 2};
  microphone_.button.icon("mic_level_" + std::to_string(kLevels[voiceStep_]));
  voiceStep_ = (voiceStep_ + 1) % int(std::size(kLevels));
  // Each step asks again whether animations are wanted and starts the timer for the next one.
  if (wantsAnimations(root())) voice_.start(std::chrono::milliseconds(150), [this] { showVoice(); });
}

void ParticipantRow::showCamera(const media::Participant& participant, const ParticipantActionFacts& facts) {
  offer(camera_, cameraAction(participant, facts));
  const auto* sent = participant.find(media::Source::camera);
  // A camera that isn't sent at all counts as off, just like a muted one.
  const bool isOn = sent && !sent->muted;
  camera_.button.icon(isOn ? "videocam" : "videocam_off").css("off", !isOn);
}

}  // namespace app
