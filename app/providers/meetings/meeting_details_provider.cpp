/*
 * Holds one meeting and its participants for all who watch them. A load asks for both at the same
 * time and stores them together; the calls that change the meeting go through change(), which
 * stores the service's answer without another load. Since answers can overtake each other, loads_
 * lets only the latest load write, and changes_ tells a load whether the meeting was changed while
 * it waited. Deleting leaves the state alone, and removing a participant loads it anew.
 */
#include "providers/meetings/meeting_details_provider.h"

#include "data/repositories/meeting_repository.h"
#include "providers/plan_limits_provider.h"
#include "services/api_error_text.h"
#include "toolkit/async/turns.h"

namespace app {

MeetingDetailsNotifier::MeetingDetailsNotifier(std::string meetingId)
    : StateNotifier({}), meetingId_(std::move(meetingId)), meetings_(meetingRepositoryProvider()) {
  spawn(refresh());
}

Task<void> MeetingDetailsNotifier::refresh() { co_await load(); }

Task<Result<>> MeetingDetailsNotifier::load() {
  // Only while no meeting is known does the state go back to loading; a later load leaves the
  // known one in view.
  if (!state().meeting) set({});
  // Both marks are taken before the requests go out, so that whatever happens during the waiting
  // counts as later.
  const auto isLatest = loads_.next();
  const auto isUnchanged = changes_.current();
  auto participants = start(meetings_->getParticipants(meetingId_));  // meanwhile
  const auto meeting = co_await meetings_->getMeetingById(meetingId_);
  const auto invited = co_await participants;
  // If both requests fail, the caller gets the meeting's error.
  const Result<> outcome = meeting ? done(invited) : done(meeting);
  // A load that was overtaken still tells its caller how it went, but writes nothing.
  if (!isLatest()) co_return outcome;
  // Participants are taken from the answer in any case, the meeting only if nothing changed it
  // meanwhile. If stopMeeting() is answered while a load waits, that load may still bring the
  // meeting as started, so the one in the state is kept.
  if (meeting && invited) {
    set({.loading = false, .meeting = isUnchanged() ? *meeting : state().meeting, .participants = *invited});
  } else if (!state().meeting) {
    set({.loading = false, .error = apiErrorText(meeting ? invited.error() : meeting.error())});
  } else if (!meeting && meeting.error().status == 404) {
    // Beside a known meeting only a 404 leaves an error. Other failures, also those of the
    // participants, change nothing in the state.
    update([&](auto& now) { now.error = apiErrorText(meeting.error()); });
  }
  co_return outcome;
}

Task<Result<>> MeetingDetailsNotifier::startMeeting() { return change(meetings_->startMeeting(meetingId_)); }

Task<Result<>> MeetingDetailsNotifier::stopMeeting() { return change(meetings_->stopMeeting(meetingId_)); }

Task<Result<>> MeetingDetailsNotifier::updateMeeting(MeetingUpdateRequest request) {
  return change(meetings_->updateMeeting(meetingId_, std::move(request)));
}

Task<Result<>> MeetingDetailsNotifier::deleteMeeting() { return meetings_->deleteMeeting(meetingId_); }

Task<Result<>> MeetingDetailsNotifier::removeParticipant(std::int64_t participantId) {
  // Keeps the notifier alive over the waiting, because members are used after it.
  const auto self = shared_from_this();
  const auto removed = co_await meetings_->removeParticipant(meetingId_, participantId);
  // A failure of this reload is not passed on: the result speaks of the removal alone.
  if (removed) co_await refresh();
  co_return removed;
}

Task<Result<>> MeetingDetailsNotifier::changeOption(bool MeetingModel::* option, bool on) {
  const auto self = shared_from_this();
  static Turns turns;  // each change sends all options, with those before it
  // The queue is static, so changes to different meetings wait for each other, too. Say audio and
  // then video are turned off quickly: if both read the meeting at once, the second would send
  // audio as still on and undo the first.
  const auto turn = co_await turns.next();
  auto current = start(planLimitsProvider()->current());  // meanwhile
  // Asked for anew instead of taken from the state, because the request below carries all these
  // fields and would write old values over what others have changed.
  auto meeting = co_await meetings_->getMeetingById(meetingId_);
  if (!meeting) co_return done(meeting);
  (*meeting).*option = on;
  const PlanLimits plan = co_await current;
  // Awaited here, so that `turn` lives until the update is answered and the next change reads its
  // outcome.
  co_return co_await updateMeeting({.title = meeting->title,
                                    .description = meeting->description,
                                    .scheduledStartTime = meeting->scheduledStartTime,
                                    .scheduledEndTime = meeting->scheduledEndTime,
                                    .maxParticipants = placesKept(meeting->maxParticipants, plan),
                                    .isPasswordProtected = meeting->isPasswordProtected,
                                    .meetingPassword = meeting->meetingPassword,
                                    .waitingRoomEnabled = meeting->waitingRoomEnabled,
                                    .dialInEnabled = meeting->dialInEnabled,
                                    .recordingEnabled = meeting->recordingEnabled,
                                    .participantAudioOn = meeting->participantAudioOn,
                                    .hostVideoOn = meeting->hostVideoOn,
                                    .participantVideoOn = meeting->participantVideoOn,
                                    .participantScreenShareOn = meeting->participantScreenShareOn});
}

void MeetingDetailsNotifier::applyMediaPolicy(std::optional<bool> audio, std::optional<bool> video,
                                              std::optional<bool> screenShare) {
  if (!state().meeting) return;
  // Makes loads that are already under way keep the meeting of the state, with the values set
  // below. With `audio` false and the other two empty, only participantAudioOn changes.
  changes_.drop();
  update([&](auto& now) {
    MeetingModel& meeting = *now.meeting;
    meeting.participantAudioOn = audio.value_or(meeting.participantAudioOn);
    meeting.participantVideoOn = video.value_or(meeting.participantVideoOn);
    meeting.participantScreenShareOn = screenShare.value_or(meeting.participantScreenShareOn);
  });
}

Task<Result<>> MeetingDetailsNotifier::change(Task<Result<MeetingModel>> call) {
  const auto self = shared_from_this();
  const auto meeting = co_await call;
  // A failed call leaves the state as it was; only the caller learns of it.
  if (!meeting) co_return done(meeting);
  changes_.drop();
  update([&](auto& now) {
    // A change can be answered before the first load, so the state may still be loading here.
    now.loading = false;
    now.meeting = *meeting;
    now.error.clear();
  });
  co_return {};
}

}  // namespace app
