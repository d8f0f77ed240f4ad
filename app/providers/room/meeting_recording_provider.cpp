/*
 * Merges what the room, the meeting's details, the recorders on devices, the co-hosts and the plan
 * say into one state, recomputed whenever one of them changes. Orders to the service go through
 * one transition at a time. It ends when the room reports the wanted state, when the request fails
 * or when patience runs out; an accepted request alone doesn't end it.
 */
#include "providers/room/meeting_recording_provider.h"

#include "data/repositories/meeting_repository.h"

namespace app {

using enum RecordingTransition;

// A host whose plan has both kinds and who doesn't prefer local gets cloud once the meeting is
// started, and hidden before that. Local doesn't wait for the start, only for isLoaded.
RecordControl resolveRecordControl(const RecordRights& rights) {
  if (!rights.isInside) return RecordControl::hidden;
  const RecordControl local = rights.isLoaded ? RecordControl::local : RecordControl::hidden;
  if (!rights.isHost) return rights.isPermitted ? local : RecordControl::hidden;
  if (rights.planHasLocal && (rights.prefersLocal || !rights.planHasCloud)) return local;
  return rights.planHasCloud && rights.isStarted ? RecordControl::cloud : RecordControl::hidden;
}

MeetingRecordingNotifier::MeetingRecordingNotifier(std::string meetingId, std::chrono::milliseconds patience)
    : StateNotifier({}),
      meetingId_(std::move(meetingId)),
      patience_(patience),
      meetings_(meetingRepositoryProvider()),
      details_(meetingDetailsNotifierProvider(meetingId_)) {
  const auto follow = [this](const auto&... sources) {
    (subscriptions_.push_back(sources->listen([this](const auto&) { refresh(); })), ...);
  };
  follow(room_, recorders_, own_, details_, coHosts_, planHasCloud_, planHasLocal_);
  refresh();
}

void MeetingRecordingNotifier::refresh() {
  const auto& meeting = details_->state().meeting;
  const RecordRights rights = this->rights();
  update([&](MeetingRecording& now) {
    now.inCloud = room_->state().recording;
    now.onDevice = recorders_->state().anyoneRecording() || own_->isActive();
    now.control = resolveRecordControl(rights);
    // Before the user is in the room and the recorders are seeded, a right could wrongly look
    // missing, so the last answer is kept.
    if (room_->state().self() && recorders_->state().seeded) now.mayRecordHere = rights.isHost || rights.isPermitted;
    now.startsByItself =
        rights.isHost && rights.isStarted && meeting->autoRecord && now.control == RecordControl::local;
  });
  // With inCloud true only starting is done, with false only stopping. A transition of none
  // matches neither, so nothing ends when no order is pending.
  const bool isDone = state().transition == (state().inCloud ? starting : stopping);
  if (isDone) endTransition();
}

RecordRights MeetingRecordingNotifier::rights() const {
  const RoomState& room = room_->state();
  const auto& meeting = details_->state().meeting;
  const std::string chatId = room.token ? room.token->chatParticipantId.value_or("") : "";
  return {.isInside = room.isLive(),
          .isHost = isEffectiveHost(room, coHosts_->state()),
          .planHasCloud = planHasCloud_->state(),
          .planHasLocal = planHasLocal_->state(),
          .isPermitted = recorders_->state().permitted.contains(chatId),
          .isLoaded = recorders_->state().loaded,
          .isStarted = details_->state().isStarted(),
          .prefersLocal = meeting && g_ascii_strcasecmp(meeting->recordingLocation.c_str(), "LOCAL") == 0};
}

Task<Result<>> MeetingRecordingNotifier::change(RecordingTransition to) {
  if (state().isBusy()) co_return Result<>();
  // Keeps the notifier alive across the co_await, even if everybody else lets go of it.
  const auto self = shared_from_this();
  const auto isLatest = requests_.next();
  const MeetingPass pass = room_->state().pass();
  update([to](auto& now) { now.transition = to, now.neverBegan = false; });
  givingUp_.start(patience_, [this] { giveUp(); });
  const auto changed =
      to == starting ? done(co_await meetings_->startRecording(pass)) : co_await meetings_->stopRecording(pass);
  // Success leaves the transition to refresh or the timer. The late failure of an order already
  // given up must not end the one that followed it, hence isLatest.
  if (!changed && isLatest()) endTransition();
  co_return changed;
}

void MeetingRecordingNotifier::giveUp() {
  // Has to be read before endTransition resets it to none. A stop that times out leaves neverBegan
  // false.
  update([](auto& now) { now.neverBegan = now.transition == starting; });
  endTransition();
}

void MeetingRecordingNotifier::endTransition() {
  givingUp_.stop();
  update([](auto& now) { now.transition = none; });
}

}  // namespace app
