/*
 * A modal in which people are ticked in a list of contacts or added by typing their address.
 * `people_` holds the choice, the typed text and its error; each change of the choice goes into it
 * first, and `refresh()` then builds the rows anew from it and the contacts. The contacts are
 * watched too, so an address that has become a contact moves to its new row by itself. The primary
 * button takes in what is still typed before it closes, and an error there keeps the modal open.
 */
#include "ui/widgets/meetings/schedule/contact_picker.h"

#include <algorithm>

#include "core/utils/text.h"
#include "providers/contact_provider.h"
#include "toolkit/widgets/long_list.h"
#include "toolkit/widgets/one_line.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

namespace {

/// In a low window, the buttons have to fit in as well.
int listHeight() { return std::min(300, windowSize()->state().height - 340); }

// One row of the list. The key is the contact's id as text, or the address in lower case for
// somebody who isn't a contact, so the two kinds don't get in each other's way.
struct Entry {
  std::string key;
  Invitee person;
  ContactModel contact;  // without an id for somebody who was added by address
  bool chosen = false;
  bool operator==(const Entry&) const = default;
};

El entryRow(const Entry& entry, std::function<void(const Invitee&, bool)> choose) {
  const auto& [key, person, contact, chosen] = entry;
  // Without a name, the address stands in for it, here and in the row's accessible name.
  const std::string& name = person.name.empty() ? person.email : person.name;
  const El title = row(4, {text(name)});
  if (contact.registered) title.add(icon("verified_user-fill", 14).css("contact-registered"));
  const El below = text(contact.id ? person.email : texts.contactByEmail, "caption").align(kStart);
  const El face = make<UserAvatar>(UserAvatarOptions{
      .radius = 16, .profilePictureUrl = contact.profilePictureUrl.value_or(""), .label = contact.initials()});
  const El tick = icon(chosen ? "check_box-fill" : "check_box_outline_blank", 20).css("tick", chosen);
  const El line =
      row(12, {face.align(kCenter, kCenter), column(0, {title, below}).expand().align(kFill, kCenter), tick});
  // The row asks for the opposite of the state it was built with. That stays right because
  // `refresh()` renews the rows after each choice.
  const El button = pressable(line, name, "menu-item contact-row", [=, on = !chosen] { choose(person, on); });
  return setChecked(button.description(person.email), chosen);
}

class ContactPicker : public Component {
 public:
  explicit ContactPicker(Close<std::vector<Invitee>> close) : close_(std::move(close)) {
    const El add = iconButton("add", texts.contactAddEmailTooltip, "picker-add", [this] { addTyped(); }, 20);
    empty_ = paragraph(texts.contactPickerEmpty, "secondary").centered().align(kCenter, kCenter).expand(true, true);
    list_ = scroll(rows_->root().css("picker-list"));
    // The list and the note for an empty one share a box of fixed height, so the modal doesn't
    // jump when one takes the other's place. A window 600 high leaves 260 for it; from 640 on it
    // is 300.
    const El box = column(0, {list_, empty_}).css("picker-box").size(-1, listHeight());
    setRoot(appModal({
        .title = texts.contactInviteParticipants,
        .content = column(12, {count_, row(8, {field_->root().expand(), add.align(kEnd, kStart)}), box}),
        .actions = {appModalSecondaryButton([this] { close_(std::nullopt); }),
                    appModalPrimaryButton(texts.commonDone, [this] { finish(); }).id("done")},
        .focus = El(GTK_WIDGET(field_->entry())),
    }));
    // Text that was typed but not added yet counts as something to lose, too.
    askToDiscardIf(root(), [this] { return !people_.list.empty() || !trimmed(people_.typed).empty(); });
    takeLists(field_->entry());
    // An error belongs to the text it was found in, so it goes with the next change.
    field_->onChange([this] {
      people_.typed = field_->value();
      people_.error.clear();
    });
    field_->onSubmit([this] { addTyped(); });
    watch(root(), contacts_, [this](const auto&) { refresh(); });
  }

 private:
  // Empty while the contacts haven't been loaded. The result is a copy, which stays the same while
  // the notifier moves on.
  Contacts contacts() const { return contacts_->state().value.value_or(Contacts()); }

  // Takes the typed text into the list and stores new people as contacts, with the address as
  // their name. People from position `before` on count as newly added: with two chosen earlier and
  // one typed now, only index 2 is looked at.
  void addTyped() {
    const auto known = contacts();
    const auto before = people_.list.size();
    people_ = beforeSending(std::move(people_));
    for (std::size_t i = before; i < people_.list.size(); ++i) {
      const Invitee& person = people_.list[i];
      const bool isKnown = std::ranges::any_of(
          known, [&](const ContactModel& one) { return person == Invitee{.email = one.contactEmail}; });
      if (!isKnown) std::ignore = start(contacts_->addContact(person.email, person.email));  // also when this closes
    }
    // Setting the field's value runs the handler for changes, which overwrites `typed` and clears
    // `error`. Without this copy, written back afterwards, the error would be lost before it is
    // shown.
    const Invitees now = people_;  // filling in the field changes it
    field_->setValue(now.typed);
    people_ = now;
    field_->setError(now.error);
    refresh();
  }

  // Somebody may type an address and press the button at once, so the text is added first. A list
  // without anybody is still an answer here, unlike the nothing that cancelling gives.
  void finish() {
    addTyped();
    if (people_.error.empty()) close_(people_.list);
  }

  void choose(const Invitee& person, bool on) {
    on ? void(people_.add(person)) : void(std::erase(people_.list, person));
    refresh();
  }

  // Begins with all chosen people in `others` and takes out each one that is found among the
  // contacts; those left were added by address. If A and X are chosen and the contacts are A and
  // B, the rows are X ticked, A ticked, B not ticked.
  void refresh() {
    const auto known = contacts();
    std::vector<Entry> entries;
    std::vector<Invitee> others = people_.list;
    for (const ContactModel& contact : known) {
      const Invitee person{.name = contact.contactName, .email = contact.contactEmail};
      // The number of removed entries tells at the same time whether this contact is chosen.
      const bool chosen = std::erase(others, person) > 0;
      entries.push_back({std::to_string(contact.id), person, contact, chosen});
    }
    std::vector<Entry> byAddress;
    for (const Invitee& person : others)
      byAddress.push_back({lowerCase(person.email), person, {.contactName = person.email}, true});
    // People without a contact come first, where a newly typed address is seen without scrolling.
    entries.insert(entries.begin(), byAddress.begin(), byAddress.end());

    count_.text(texts.contactSelectedCount(std::int64_t(people_.list.size())));
    list_.visible(!entries.empty());
    empty_.visible(entries.empty());
    showItems(*rows_, std::move(entries), &Entry::key, [this](const Entry& entry) {
      return entryRow(entry, [this](const Invitee& person, bool on) { choose(person, on); });
    });
  }

  const Close<std::vector<Invitee>> close_;
  const std::shared_ptr<ContactsNotifier> contacts_ = contactsNotifierProvider();
  Invitees people_;  // who is chosen, and what stands in the field
  const El count_ = text("", "secondary");
  TextField* const field_ = new TextField({.id = "picker-email",
                                           .label = texts.contactInviteByEmailHint,
                                           .hint = texts.contactInviteByEmailHint,
                                           .icon = "alternate_email",
                                           .caption = TextFieldOptions::Caption::none});
  LongList* const rows_ = new LongList;
  El list_, empty_;
};

}  // namespace

Future<std::optional<std::vector<Invitee>>> showContactPickerSheet(GtkWidget* context) {
  return showAppModal<std::vector<Invitee>>(
      context, [](Close<std::vector<Invitee>> close) { return make<ContactPicker>(std::move(close)); });
}

}  // namespace app
