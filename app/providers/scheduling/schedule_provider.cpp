/*
 * Runs the schedule form from opening to sending. The constructor fills it from a planned meeting,
 * whose details follow through takeDetails(), or begins a new one, which takePreferences()
 * completes once settings and plan are known. submit() checks the form and goes on to create() or
 * save(). These, like invite() and remove(), run inside whileSaving(), so that one operation runs
 * at a time. `opened_` holds the form without the user's changes, and `invited_` the people the
 * meeting had when its details came; both must follow what the service has.
 */
#include "providers/scheduling/schedule_provider.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "core/utils/server_time.h"
#include "core/utils/text.h"
#include "data/repositories/meeting_repository.h"
#include "l10n/texts.h"
#include "providers/meetings/meeting_share.h"
#include "providers/server_config_provider.h"
#include "services/api_error_text.h"
#include "toolkit/async/keep_running.h"

namespace app {
namespace {

std::string addressOf(const ParticipantResponse& participant) {
  return trimmed(participant.participantEmail.value_or(""));
}

Invitee inviteeOf(const ParticipantResponse& participant) {
  // First and last name come before the shown name, which may be no more than the address.
  const auto first = participant.firstName.value_or(""), last = participant.lastName.value_or("");
  const std::string name = trimmed(first + " " + last);
  return {.name = name.empty() ? shownName(participant) : name, .email = addressOf(participant)};
}

std::string withReason(const std::string& text, const ApiException& failure) {
  return text + ": " + apiErrorText(failure);
}

std::string joined(std::vector<std::string> parts, const char* separator) {
  // Empty parts go first, so that no separator stands alone. Callers can thus pass "" for what
  // they have nothing to say about.
  std::erase(parts, "");
  return fmt::format("{}", fmt::join(parts, separator));
}

}  // namespace

ScheduleNotifier::ScheduleNotifier(std::optional<MeetingModel> meeting)
    : StateNotifier(
          {.form = meeting ? ScheduleForm::of(*meeting) : ScheduleForm::beginning(TimeZone::ofDevice(), serverNow())}),
      meetings_(meetingRepositoryProvider()),
      opened_(state().form) {
  plan_->load();
  if (meeting) {
    details_ = meetingDetailsNotifierProvider(meeting->meetingUuid);
    detailsCome_ = details_->listen([this](const MeetingDetailsState& details) { takeDetails(details); });
    // Details that are there already are taken at once, without waiting for a change.
    takeDetails(details_->state());
    return;
  }
  if (!settings_->state().value) settings_->load();
  settingsCome_ = settings_->listen([this](const auto&) { takePreferences(); });
  planComes_ = plan_->listen([this](const auto&) { takePreferences(); });
  // Both may be known already; if not, one of the two subscriptions calls this again.
  takePreferences();
}

void ScheduleNotifier::takePreferences() {
  const auto& settings = settings_->state().value;
  // A plan that has stopped loading without a value counts as known, so that a failed call doesn't
  // hold back the settings.
  const bool knowsPlan = plan_->state().value || !plan_->state().loading;
  if (hasPreferences_ || !settings || !knowsPlan) return;
  // Preferences are taken once: later news of the settings or the plan leaves the form alone.
  hasPreferences_ = true;
  update([&](ScheduleState& now) { now.form.prefer(*settings, plan(), chosen_, serverNow()); });
}

void ScheduleNotifier::followClock() {
  const auto& [form, faults, saving] = state();
  // Moves only a new meeting whose time the user hasn't chosen, and only once its end has come:
  // 10:00 with 30 minutes stays until 10:30 and then becomes 11:00.
  if (form.meeting || chosen_.time || saving || form.startTime() + form.length > serverNow()) return;
  // startNext() assigns to the form's zone, so it gets a copy rather than a reference to that same
  // zone.
  update([](ScheduleState& now) { now.form.startNext(TimeZone(now.form.zone), serverNow()); });
}

void ScheduleNotifier::takeDetails(const MeetingDetailsState& details) {
  // Only the first details with a meeting are merged. Later ones would otherwise change the people
  // that save() compares with.
  if (invited_ || !details.meeting) return;
  invited_.emplace();
  for (const auto& participant : details.participants)
    if (!isHost(participant, *details.meeting) && !addressOf(participant).empty()) invited_->push_back(participant);
  // Lists may tell less of a meeting, or what it was some time ago.
  ScheduleForm planned = ScheduleForm::of(*details.meeting);
  for (const auto& participant : *invited_) planned.invitees.add(inviteeOf(participant));
  // Merges into what the user may have changed while the details were loading. People are added,
  // not replaced, so those entered meanwhile stay.
  edit([&](ScheduleForm& form) {
    form.takeOver(planned, opened_);
    for (const auto& invitee : planned.invitees.list) form.invitees.add(invitee);
  });
  // Comes last, because takeOver() needs the old version to see what the user changed.
  opened_ = std::move(planned);
}

Task<ScheduleOutcome> ScheduleNotifier::submit() {
  if (state().saving) co_return {};
  update([](ScheduleState& now) {
    // An address still in the field joins the list before the faults are looked for; what can't be
    // taken leaves its error for faultsOf().
    now.form.invitees = beforeSending(now.form.invitees);
    now.faults = faultsOf(now.form);
  });
  // A copy of the state, which later updates don't touch.
  const auto [form, faults, saving] = state();
  // Only the fault without a field of its own is returned as a message; the others stand in the
  // state.
  if (faults.any()) co_return {.message = faults.other};
  co_return co_await whileSaving(form.meeting ? save() : create(form));
}

Task<ScheduleOutcome> ScheduleNotifier::whileSaving(Operation operation) {
  // submit(), invite() and remove() all come through here, so a second call during the first gets
  // an empty outcome.
  if (state().saving) co_return {};
  // Keeps the notifier alive through the wait, even if its last owner lets go; the update after it
  // needs the object.
  const auto self = shared_from_this();
  const KeepRunning untilDone;
  update([](ScheduleState& now) { now.saving = true; });
  auto outcome = co_await operation;
  update([](ScheduleState& now) { now.saving = false; });
  co_return outcome;
}

// The form is a copy, so that all the requests below send the same values whatever happens to the
// state while they run.
Task<ScheduleOutcome> ScheduleNotifier::create(ScheduleForm form) {
  const PlanLimits plan = (co_await plan_->latest()).value_or(PlanLimits());
  // Must come before the new request: a meeting left by an unanswered attempt would otherwise
  // stand beside the new one. If this fails, nothing is created.
  const auto takenBack = co_await takeBackUnanswered();
  if (!takenBack) co_return {.message = apiErrorText(takenBack.error())};
  // The time is taken before the call and again after it, so that the two enclose the moment of
  // creation for mayHavePlanned().
  Attempt attempt{.request = createRequest(form, plan), .from = serverNow()};
  auto created = co_await meetings_->createMeeting(attempt.request);
  attempt.until = serverNow();
  if (!created) {
    const int status = created.error().status;
    // With these statuses the meeting may exist all the same, so the attempt is remembered.
    // Another error counts as a refusal that left nothing behind.
    if (status == 0 || status >= 500) unanswered_.push_back(attempt);
    co_return {.message = apiErrorText(created.error())};
  }

  // The service takes this option only for a meeting that exists. Invitations wait, so that nobody comes before it
  // holds.
  std::string chat;
  if (form.chatPermission != "EVERYONE") {
    const auto changed = co_await meetings_->updateMeeting(created->meetingUuid, updateRequest(form, plan));
    // The meeting exists by now, so a failure here only adds a line to the message, and the
    // outcome is still done.
    if (!changed) chat = texts.chat_permissionUpdateFailed;
  }
  std::vector<std::string> emails;
  for (const auto& invitee : form.invitees.list) emails.push_back(invitee.email);
  const auto invitations = co_await sendInvitations(created->meetingUuid, std::move(emails));

  const auto times = created->recurrenceOccurrences.value_or(0);
  const std::string done = times >= 2 ? texts.meeting_recurringScheduled(times) : texts.meeting_scheduledSuccess;
  const auto& settings = settings_->state().value;
  const bool copies = settings && settings->autoCopyInvitation;
  co_return {
      .isDone = true,
      .message = joined({done, chat, invitations, copies ? texts.meeting_inviteCopied : ""}, " • "),
      .invitation = copies ? meetingShareText(*created, serverConfigProvider()->state().dialInNumbers) : "",
  };
}

// Recognizes a meeting by its content and its time of creation. If the call ran from 10:00:00 to
// 10:00:30, creation must lie between 09:59:55 and 10:01:30. A meeting without a creation time
// gets the default time and falls outside.
bool ScheduleNotifier::Attempt::mayHavePlanned(const MeetingModel& meeting) const {
  using namespace std::chrono_literals;
  const auto created = meeting.createdAt.value_or(TimeZone::Time());
  const auto& passcode = meeting.meetingPassword;  // lists may keep it to themselves
  return meeting.meetingStatus == MeetingStatus::scheduled && created > from - 5s && created < until + 1min &&
         meeting.title == request.title && meeting.description.value_or("") == request.description.value_or("") &&
         meeting.scheduledStartTime == request.scheduledStartTime &&
         meeting.scheduledEndTime == request.scheduledEndTime &&
         meeting.isPasswordProtected == request.isPasswordProtected &&
         (!passcode || passcode == request.meetingPassword);
}

Task<Result<>> ScheduleNotifier::takeBackUnanswered() {
  if (unanswered_.empty()) co_return {};
  const auto known = co_await meetings_->getMeetings();
  // Any failure in here ends create() before it plans anything, rather than risk a duplicate.
  if (!known) co_return done(known);
  const UserModel* user = authNotifierProvider()->state().user();
  const auto userId = user ? std::optional(user->id) : std::nullopt;
  for (const MeetingModel& meeting : *known) {
    const bool maybe =
        std::ranges::any_of(unanswered_, [&](const Attempt& one) { return one.mayHavePlanned(meeting); });
    // A matching meeting of another host is left alone.
    if (!maybe || !meeting.isHost(userId)) continue;
    const auto people = co_await meetings_->getParticipants(meeting.meetingUuid);
    if (!people) co_return done(people);
    // An attempt without an answer has invited nobody.
    if (!std::ranges::all_of(*people, [&](const auto& person) { return isHost(person, meeting); })) continue;
    // The loop goes on after this, as several attempts may have gone unanswered.
    const auto removed = co_await meetings_->deleteMeeting(meeting.meetingUuid);
    if (!removed) co_return removed;
  }
  co_return {};
}

Task<ScheduleOutcome> ScheduleNotifier::save() {
  if (!invited_) co_await details_->refresh();  // or what the form couldn't show yet would be emptied
  // Still without details after the refresh, there is nothing to compare the invitees with, so
  // nothing is sent.
  if (!invited_) co_return {.message = texts.meeting_updateFailed + (": " + details_->state().error)};
  // Read after the refresh, which may have merged the details into the form.
  const ScheduleForm form = state().form;
  const PlanLimits plan = (co_await plan_->latest()).value_or(PlanLimits());
  const auto saved = co_await details_->updateMeeting(updateRequest(form, plan));
  if (!saved) co_return {.message = withReason(texts.meeting_updateFailed, saved.error())};

  std::vector<std::string> report = {texts.meeting_updatedSuccess}, added;
  // Goes through the people known at opening, not the present ones: somebody added elsewhere since
  // then isn't removed. With Ann and Bob invited and Bob and Cy in the form, Ann is removed and Cy
  // is invited below.
  for (const auto& participant : *invited_) {
    if (std::ranges::find(form.invitees.list, inviteeOf(participant)) != form.invitees.list.end()) continue;
    const auto removed = co_await meetings_->removeParticipant(form.meeting->meetingUuid, participant.id);
    // One failed removal is reported and doesn't stop the others.
    if (!removed)
      report.push_back(withReason(texts.room_participantRemoveFailed(shownName(participant)), removed.error()));
  }
  for (const auto& invitee : form.invitees.list)
    if (!isInvited(invitee)) added.push_back(lowerCase(invitee.email));
  report.push_back(co_await sendInvitations(form.meeting->meetingUuid, std::move(added)));
  co_await details_->refresh();
  co_return {.isDone = true, .message = joined(std::move(report), " · ")};
}

bool ScheduleNotifier::isInvited(const Invitee& person) const {
  const auto& known = details_->state().participants;
  // Each participant is turned into an invitee for the comparison, so addresses decide, whatever
  // their capitals.
  return std::ranges::find(known, person, inviteeOf) != known.end();
}

// Needs a planned meeting: the details exist only for one, and inviteNow() reads its id from the
// form.
Task<ScheduleOutcome> ScheduleNotifier::invite(std::vector<Invitee> people) {
  std::vector<std::string> emails;
  for (const auto& person : people)
    if (!trimmed(person.email).empty() && !isInvited(person)) emails.push_back(trimmed(person.email));
  // With everybody invited already, no call is made.
  if (emails.empty()) co_return {};
  co_return co_await whileSaving(inviteNow(std::move(emails)));
}

Task<ScheduleOutcome> ScheduleNotifier::inviteNow(std::vector<std::string> emails) {
  const auto report = co_await sendInvitations(state().form.meeting->meetingUuid, std::move(emails));
  co_await details_->refresh();
  co_return {.message = report};
}

Task<ScheduleOutcome> ScheduleNotifier::remove(ParticipantResponse participant) {
  return whileSaving(removeNow(std::move(participant)));
}

// The participant is passed by value, as it is still needed after the wait.
Task<ScheduleOutcome> ScheduleNotifier::removeNow(ParticipantResponse participant) {
  const auto name = shownName(participant);
  const auto removed = co_await details_->removeParticipant(participant.id);
  if (removed) {
    // The person must also go from `invited_`, or save() would ask for the removal again.
    if (invited_) std::erase_if(*invited_, [&](const auto& other) { return other.id == participant.id; });
    const auto forget = [&](ScheduleForm& form) { std::erase(form.invitees.list, inviteeOf(participant)); };
    edit(forget);
    // Removed from both versions of the form, so that isDirty() doesn't take it for an unsaved
    // change.
    forget(opened_);
  }
  co_return {.message = removed ? texts.meeting_participantRemoved(name)
                                : withReason(texts.room_participantRemoveFailed(name), removed.error())};
}

Task<std::string> ScheduleNotifier::sendInvitations(std::string meetingId, std::vector<std::string> emails) {
  if (emails.empty()) co_return "";
  // Counted before the list is moved away.
  const auto count = static_cast<std::int64_t>(emails.size());
  const auto sent = co_await meetings_->sendInvitations(meetingId, std::move(emails));
  co_return sent ? texts.meeting_invitationsSent(count) : texts.meeting_invitationsFailed(apiErrorText(sent.error()));
}

bool isHost(const ParticipantResponse& participant, const MeetingModel& meeting) {
  // The role or the account is enough, so a host listed under another role is still recognized,
  // and takeDetails() keeps them off the invitees.
  return participant.participantRole == ParticipantRole::host || participant.userId == meeting.hostUserId;
}

std::string shownName(const ParticipantResponse& participant) {
  const auto name = trimmed(participant.participantName.value_or(""));
  if (!name.empty()) return name;
  const auto address = addressOf(participant);
  // Without a name or an address, the username serves, and the full name if there is none.
  return address.empty() ? participant.username.value_or(participant.fullName()) : address;
}

}  // namespace app
