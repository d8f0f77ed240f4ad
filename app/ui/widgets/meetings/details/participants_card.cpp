/*
 * Lists a meeting's people and lets its host add or remove them. A change of the
 * MeetingDetailsNotifier state runs show(), which turns the participants into Person values and
 * hands them to rowsAsRead_, keyed by id. add() and remove() don't touch the rows; they make a
 * ScheduleNotifier from the present meeting, await it and report its outcome. The rights are
 * worked out in show() alone, which hides the add button and decides which rows get a menu.
 */
#include "ui/widgets/meetings/details/participants_card.h"

#include "providers/meetings/meeting_rights.h"
#include "providers/scheduling/schedule_provider.h"
#include "ui/widgets/meetings/schedule/contact_picker.h"

using namespace ui;

namespace app {

namespace {

enum class Choice { remove };

}  // namespace

/// One row; built anew also when the user may no longer remove people.
struct ParticipantsCard::Person {
  ParticipantResponse who;
  bool hosts = false, canBeRemoved = false;
  bool operator==(const Person&) const = default;

  const char* role() const {
    // Tested first, so a host who is also listed as moderator is called host.
    if (hosts) return texts.meeting_host;
    return who.participantRole == ParticipantRole::moderator ? texts.room_coHostBadge : texts.room_participant;
  }
};

ParticipantsCard::ParticipantsCard(std::shared_ptr<MeetingDetailsNotifier> details)
    : details_(std::move(details)),
      count_(text("", "meeting-role")),
      add_(pressable(row(6, {icon("person_add", 18), text(texts.meeting_addParticipants)}),
                     texts.contactInviteParticipants, "button quiet", [this] { return add(); })),
      people_(El(column(4)).role(ATK_ROLE_LIST).label(texts.room_participants)),
      nobody_(column(8, {icon("group", 48).css("secondary"), text(texts.meeting_noParticipants, "secondary")})) {
  const El title = row(8, {text(texts.room_participants, "subtitle"), count_}).expand();
  setRoot(column(12, {row(8, {title, add_.id("add-participants")}), people_, nobody_.align(kCenter)}));
  root().css("details-card");
  watch(root(), details_, [this](const MeetingDetailsState& now) { show(now); });
}

void ParticipantsCard::show(const MeetingDetailsState& now) {
  // Until a meeting is there, the card stays as it was.
  if (!now.meeting) return;
  const UserModel* user = authNotifierProvider()->state().user();
  // All three are needed: a signed-in user, who is the host, and a meeting whose participants may
  // be managed.
  const bool manages = user && now.meeting->isHost(user->id) && canManageParticipants(*now.meeting);
  std::vector<Person> people;
  for (const auto& person : now.participants) {
    const bool hosts = isHost(person, *now.meeting);
    // A host's row gets no menu, even for the host.
    people.push_back({person, hosts, manages && !hosts});
  }
  rowsAsRead_.showIn(
      people_, people, [](const Person& one) { return one.who.id; },
      [this](const Person& one) { return personRow(one); });
  count_.text(std::to_string(people.size()));
  add_.visible(manages);
  people_.visible(!people.empty());
  nobody_.visible(people.empty());
}

El ParticipantsCard::personRow(const Person& one) {
  const std::string name = one.who.fullName();
  const El avatar = make<UserAvatar>(UserAvatarOptions{
      .radius = 20, .profilePictureUrl = one.who.avatarUrl.value_or(""), .label = one.who.initials()});
  const El words = column(2, {text(name, "strong"), text(one.role(), "caption")});
  const El line = row(12, {avatar, words.align(kFill, kCenter).expand()}).css("details-person");
  if (one.canBeRemoved) {
    const auto items = [] {
      return std::vector<MenuItem<Choice>>{{Choice::remove, texts.meeting_remove, "delete", {.destructive = true}}};
    };
    const El more = iconButton("more_vert", texts.commonMore, "", nullptr, 20).label(texts.commonMore + (": " + name));
    // `who` is copied, because `one` is a reference and the menu is used after this returns.
    line.add(anchoredMenuButton(more.id("person-menu"), items, [this, who = one.who](Choice) {
               return remove(who);
             }).align(kEnd, kCenter));
  }
  return line.role(ATK_ROLE_LIST_ITEM).label(name);
}

Task<void> ParticipantsCard::add() {
  auto people = co_await showContactPickerSheet(root());
  if (!people) co_return;
  // Made after the picker closes, so it starts from the meeting as it is then, not as it was when
  // the picker opened.
  const auto meeting = std::make_shared<ScheduleNotifier>(details_->state().meeting);
  const auto outcome = co_await meeting->invite(std::move(*people));
  if (!outcome.message.empty()) showAppToast(root(), outcome.message);
}

// Takes the person by value, so that it stays valid in the coroutine while the dialog and the
// request are awaited.
Task<void> ParticipantsCard::remove(ParticipantResponse person) {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.meeting_removeParticipant,
                                                    .message = texts.meeting_removeConfirm(person.fullName()),
                                                    .confirmLabel = texts.meeting_remove,
                                                    .kind = AppModalKind::destructive});
  // Anything but a clear yes ends it here.
  if (yes != true) co_return;
  const auto meeting = std::make_shared<ScheduleNotifier>(details_->state().meeting);
  const auto outcome = co_await meeting->remove(std::move(person));
  showAppToast(root(), outcome.message);
}

}  // namespace app
