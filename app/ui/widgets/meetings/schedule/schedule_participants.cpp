#include "ui/widgets/meetings/schedule/schedule_participants.h"

#include "core/utils/text.h"
#include "ui/widgets/meetings/schedule/contact_picker.h"

using namespace ui;

namespace app {

ScheduleParticipants::ScheduleParticipants(SchedulePtr schedule, const MeetingModel& meeting)
    : schedule_(std::move(schedule)), meeting_(meeting) {
  const El content = row(6, {icon("person_add", 18), text(texts.meeting_addParticipants)});
  const El add = pressable(content, texts.contactInviteParticipants, "button quiet", [this] { return this->add(); });
  const El list = El(column(0)).role(ATK_ROLE_LIST).label(texts.room_participants);
  const El nobody = text(texts.meeting_noParticipants, "secondary");
  const El head = row(8, {text(texts.room_participants, "strong").expand(), add.id("add-participants")});
  setRoot(column(4, {head, nobody, list}));
  // Until the service answers, these are the people who are known already. So what stands below doesn't move under
  // somebody's hand.
  watch(root(), meetingDetailsNotifierProvider(meeting.meetingUuid), [=, this](const MeetingDetailsState& now) {
    const auto& people = now.meeting ? now.participants : meeting_.participants;
    nobody.visible(now.meeting && people.empty());
    rowsAsRead_.showIn(list, people, &ParticipantResponse::id,
                       [this](const ParticipantResponse& person) { return personRow(person); });
  });
  watch(root(), schedule_, &ScheduleState::saving, [=](bool saving) {
    add.enabled(!saving);
    list.enabled(!saving);
  });
}

El ScheduleParticipants::personRow(const ParticipantResponse& person) {
  const std::string name = shownName(person), email = trimmed(person.participantEmail.value_or(""));
  const El lines = column(0, {text(name)}).align(kFill, kCenter).expand();
  if (!email.empty() && email != name) lines.add(text(email, "caption"));
  const El line = row(12, {icon("person", 20).css("secondary"), lines}).css("invite-person");
  if (!isHost(person, meeting_)) {
    const El cross = iconButton(
        "close", texts.meeting_removeParticipant, "remove-person", [this, person] { return remove(person); }, 16);
    line.add(cross.label(texts.meeting_removeParticipant + (": " + name)).id("remove-person").align(kEnd, kCenter));
  }
  return line.role(ATK_ROLE_LIST_ITEM).label(name);
}

Task<void> ScheduleParticipants::add() {
  auto people = co_await showContactPickerSheet(root());
  if (!people) co_return;
  const auto outcome = co_await schedule_->invite(std::move(*people));
  if (!outcome.message.empty()) showAppToast(root(), outcome.message);
}

Task<void> ScheduleParticipants::remove(ParticipantResponse person) {
  const auto yes =
      co_await showAppConfirm(root(), {.title = texts.meeting_removeParticipant,
                                       .message = texts.meeting_removeParticipantConfirm(shownName(person)),
                                       .confirmLabel = texts.meeting_remove,
                                       .kind = AppModalKind::destructive});
  if (yes != true) co_return;
  const auto outcome = co_await schedule_->remove(std::move(person));
  if (!outcome.message.empty()) showAppToast(root(), outcome.message);
}

}  // namespace app
