/*
 * Keeps the set of raised hands in step with events and with who is in the room. Events add or
 * remove an identity, and follow() checks each change of the room for owners who have gone or come
 * back. The user's own hand is told again after somebody arrives or when the sync asks.
 */
#include "ui/pages/room/meeting_hands.h"

#include "providers/preferences/display_prefs_provider.h"
#include "services/ui_sound_service.h"
#include "toolkit/widgets/screen_reader.h"
#include "ui/widgets/room/stage/participant_tile.h"

using namespace ui;
using namespace std::chrono_literals;

namespace app {

constexpr auto kArriving = 3s;  // in which a newcomer's realtime channel opens

MeetingHands::MeetingHands(El page, std::string meetingId) : meetingId_(std::move(meetingId)) {
  setRoot(page);
  hands_->set({});
  localHandRaisedProvider()->set(false);
  raised_ = events_->on(WsEventType::handRaised, [this](const MeetingEvent& event) { raise(event.identity); });
  lowered_ = events_->on(WsEventType::handLowered, [this](const MeetingEvent& event) { lower(event.identity); });
  newcomers_ =
      room_->onNewcomer([this](const media::Participant&) { greeting_.start(kArriving, [this] { tellOwnAgain(); }); });
  watch(root(), room_, [this](const RoomState& room) { follow(room); });
}

void MeetingHands::raise(const std::string& identity) {
  if (identity.empty()) return;
  // Read before the insert, after which no hand would look new. A repeated event thus makes no
  // sound.
  const bool isNew = !hands_->state().contains(identity), isMine = self_ && self_->identity == identity;
  hands_->update([&](auto& up) { up.insert(identity); });
  // Lets follow() note the present sid. With the former one kept, somebody who came back and
  // raised a hand again would have it lowered at once.
  sids_.erase(identity);
  follow(room_->state());
  if (!isNew || isMine) return;
  if (const auto owner = room_->state().find(identity)) tellScreenReaders(displayNameOf(*owner) + ", ✋");
  if (displayPrefsProvider()->state().handRaiseChime)
    uiSoundServiceProvider()->playHandRaise(*localMediaProvider()->speakers);
}

void MeetingHands::lower(const std::string& identity) {
  sids_.erase(identity);
  hands_->update([&](auto& up) { up.erase(identity); });
}

void MeetingHands::follow(const RoomState& room) {
  // Else other clients would show the hand when the user comes again.
  if (room.phase == RoomState::Phase::disconnected && self_ && localHandRaisedProvider()->state())
    tellHand(meetingId_, *self_, false);
  self_ = room.self() ? room.participants.front() : nullptr;
  if (room.phase != RoomState::Phase::connected || !self_) return;
  // A copy, because lower() changes the set during the loop.
  for (const std::string& identity : std::set(hands_->state())) {
    const auto owner = room.find(identity);
    if (owner) sids_.try_emplace(identity, owner->sid);
    // A sid noted as A and now B means that the owner joined again, so the hand goes down. An
    // owner not seen yet has no sid here, and the hand stays.
    if (sids_.contains(identity) && (!owner || owner->sid != sids_[identity])) lower(identity);
  }
}

/// Also tells that the hand is down, if that got lost.
void MeetingHands::tellOwnAgain() {
  const bool isUp = localHandRaisedProvider()->state();
  if (self_ && (isUp || hands_->state().contains(self_->identity))) raiseHand(isUp);
}

}  // namespace app
