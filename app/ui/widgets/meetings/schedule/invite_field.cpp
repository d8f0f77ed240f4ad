/*
 * A field for inviting people, with suggestions below it and the people chosen so far below those.
 * The schedule's form owns the invitees: typing, choosing and removing edit it, and the change
 * comes back through `show()`, which brings the field, the rows and the suggestions in line.
 * `used_` says whether the keyboard is in the field or the suggestions, and without it the
 * suggestions stay hidden. New contacts renew the suggestions without touching the form.
 */
#include "ui/widgets/meetings/schedule/invite_field.h"

#include <algorithm>

#include "core/utils/text.h"
#include "toolkit/widgets/keyboard.h"
#include "toolkit/widgets/one_line.h"
#include "ui/widgets/common/reveal.h"

using namespace ui;

namespace app {

namespace {

// Three rows fit whole (132). Of a fourth, 36 of its 44 show, and the cut edge hints that the list
// scrolls.
constexpr int kRowHeight = 44, kSuggestionsHeight = 168;

// One row below the field. The id serves as the key of the row; 0 stays unique because the typed
// address is added once at most.
struct Suggestion {
  std::int64_t id = 0;  // of the contact; 0: what has been typed
  Invitee person;
  std::string initials, picture;
  bool operator==(const Suggestion&) const = default;
};

El face(const std::string& initials, const std::string& picture = "") {
  return make<UserAvatar>(UserAvatarOptions{.radius = 14, .profilePictureUrl = picture, .label = initials})
      .align(kCenter, kCenter);
}

// Goes through a contact made for the moment, so that invitees get their initials by the same rule
// as contacts. A blank name gives way to the address.
std::string initialOf(const Invitee& person) {
  return ContactModel{.contactName = trimmed(person.name).empty() ? person.email : person.name}.initials();
}

El suggestionRow(const Suggestion& suggestion, std::function<void(const Invitee&)> choose) {
  const Invitee& person = suggestion.person;
  const bool isTyped = suggestion.id == 0, hasName = !person.name.empty();
  // The typed address gets a caption that offers to add it. A contact shows its name, with the
  // address as a second line, or just the address if it has no name.
  const std::string title =
      isTyped ? texts.meeting_inviteAddAddress(person.email) : (hasName ? person.name : person.email);
  const El picture = isTyped ? icon("add", 18).css("invite-add").align(kCenter, kCenter)
                             : face(suggestion.initials, suggestion.picture);
  const El lines = column(0, {text(title)}).align(kFill, kCenter);
  if (!isTyped && hasName) lines.add(text(person.email, "caption"));
  return pressable(ui::row(10, {picture, lines.expand()}), title, "menu-item invite-row",
                   [person, choose] { choose(person); })
      .size(-1, kRowHeight)
      .description(isTyped ? "" : person.email);
}

}  // namespace

InviteField::InviteField(SchedulePtr schedule)
    : schedule_(std::move(schedule)),
      field_(new TextField({.id = "field-invite",
                            .label = texts.meeting_inviteLabel,
                            .hint = texts.meeting_inviteHint,
                            .icon = isWideLayout() ? "" : "search",
                            .caption = TextFieldOptions::Caption::none})),
      clear_(iconButton(
          "close", texts.recent_clear, "", [this] { field_->setValue(""), field_->focus(); }, 14)),
      list_(scroll(matches_->root())),
      none_(text(texts.meeting_inviteNoMatches, "secondary invite-none")),
      people_(El(column(0)).css("invite-people").role(ATK_ROLE_LIST).label(texts.meeting_inviteLabel)) {
  auto* area = list_.as<GtkScrolledWindow>();
  // Together with the minimum set in `suggest()`, this lets the list grow with its rows up to the
  // limit and scroll from there.
  gtk_scrolled_window_set_max_content_height(area, kSuggestionsHeight);
  field_->addSuffix(clear_.visible(false));
  card_ = column(0, {list_.expand(true, false), none_}).css("invite-card").id("suggestions").visible(false);
  setRoot(column(6, {field_->root(), card_, people_}));

  GtkEntry* entry = field_->entry();
  takeLists(entry);
  gtk_entry_set_input_purpose(entry, GTK_INPUT_PURPOSE_EMAIL);
  field_->onChange([this] { type(); });
  field_->onSubmit([this] { enter(); });
  // Both entering and leaving the field arrive here; moves within the suggestions are judged when
  // the timer runs.
  on(entry, "notify::has-focus", [this] { followKeyboard(); });
  onEvent(GTK_WIDGET(entry), "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });
  onEvent(card_, "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });
  follow(root(), schedule_, &ScheduleForm::invitees, [this](Invitees people) { show(people); });
  watch(root(), contacts_, [this](const auto&) { suggest(); });
}

// Returns a reference, so the empty list has to be static to outlive the call. Don't keep the
// result across a change of the contacts.
const Contacts& InviteField::contacts() const {
  static const Contacts none;
  const auto& known = contacts_->state().value;
  return known ? *known : none;
}

void InviteField::type() {
  // `show()` is filling the field from the form; writing that back would start an edit in the
  // middle of handling one.
  if (filling_) return;
  schedule_->edit([&](ScheduleForm& form) { form.invitees = afterTyping(form.invitees, field_->value()); });
}

void InviteField::enter() {
  schedule_->edit([&](ScheduleForm& form) { form.invitees = afterEnter(form.invitees, contacts()); });
}

// The focus goes to the field first, because the edit renews the suggestions and the pressed row
// may vanish with the focus in it. Person, text and error change in one edit, so nobody sees a
// state in which the person is added and the text still stands.
void InviteField::add(const Invitee& person) {
  field_->focus();
  schedule_->edit([&](ScheduleForm& form) {
    form.invitees.add(person);
    form.invitees.typed.clear();
    form.invitees.error.clear();
  });
}

void InviteField::remove(const Invitee& person) {
  schedule_->edit([&](ScheduleForm& form) { std::erase(form.invitees.list, person); });
}

void InviteField::show(const Invitees& people) {
  // After a key press, the form brings back the text that the field already has. Setting it again
  // would throw the cursor to the end while somebody types in the middle.
  if (people.typed != field_->value()) {
    filling_ = true;
    field_->setValue(people.typed);
    // -1 is the place after the last character, where typing goes on.
    gtk_editable_set_position(GTK_EDITABLE(field_->entry()), -1);
    filling_ = false;
  }
  field_->setError(people.error);
  // Blank text counts as none here, just as it does for the suggestions.
  clear_.visible(!trimmed(people.typed).empty());
  changeRows(people_, [&] {
    people_.visible(!people.list.empty());
    showItems(people_, people.list, &Invitee::email, [this](const Invitee& person) { return personRow(person); });
  });
  suggest();
}

El InviteField::personRow(const Invitee& person) {
  const std::string& name = trimmed(person.name).empty() ? person.email : person.name;
  const El cross = iconButton("close", texts.meeting_inviteeRemove, "", [this, person] { remove(person); }, 16);
  // The cross carries the person's name in its label, since a screen reader would otherwise read
  // the same words for each row.
  return row(10, {face(initialOf(person)), text(name).tooltip(person.email).expand(),
                  cross.label(texts.meeting_inviteeRemove + (": " + name)).id("remove-invitee").align(kEnd, kCenter)})
      .css("invite-person")
      .role(ATK_ROLE_LIST_ITEM)
      .label(name)
      .description(name == person.email ? "" : person.email);
}

// Runs after each change of the form, the contacts or the focus, and builds the whole list from
// the present state.
void InviteField::suggest() {
  const Invitees& people = schedule_->state().form.invitees;
  if (!used_) {
    card_.visible(false);
    return;
  }
  std::vector<Suggestion> found;
  const std::string typed = trimmed(people.typed);
  // The typed address comes before the contacts and uses itself as the name. The id stays 0, which
  // marks it for `suggestionRow()`.
  if (canAddTyped(contacts(), people)) found.push_back({.person = {.name = typed, .email = typed}});
  for (const ContactModel& contact : matchingContacts(contacts(), people)) {
    found.push_back({.id = contact.id,
                     .person = {.name = contact.contactName, .email = contact.contactEmail},
                     .initials = contact.initials(),
                     .picture = contact.profilePictureUrl.value_or("")});
  }
  const bool any = !found.empty();
  // Two rows ask for 88; five would be 220 and are held to 168.
  gtk_scrolled_window_set_min_content_height(list_.as<GtkScrolledWindow>(),
                                             std::min(int(found.size()) * kRowHeight, kSuggestionsHeight));
  // With no match, the card still shows its note if something has been typed. An empty field
  // without contacts to offer shows no card.
  card_.visible(any || !typed.empty());
  list_.visible(any);
  none_.visible(!any);
  spawn(reveal(*this));
  showItems(*matches_, std::move(found), &Suggestion::id, [this](const Suggestion& suggestion) {
    return suggestionRow(suggestion, [this](const Invitee& person) { add(person); });
  });
}

/// The suggestions go when the keyboard has. While a mouse button is down they stay, or what is being pressed below
/// them would move away.
void InviteField::followKeyboard() {
  // Waits until the event is over, as the focus may be between two widgets while it moves from the
  // field to a row.
  settles_.start(0ms, [this] {
    GtkWidget* focus = focusOf(root());
    const bool used = focus && (focus == GTK_WIDGET(field_->entry()) || gtk_widget_is_ancestor(focus, card_));
    GdkModifierType buttons{};
    GdkWindow* window = gtk_widget_get_window(root());
    GdkDevice* pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gtk_widget_get_display(root())));
    // Before the widget is realized it has no window; `buttons` then stays empty and counts as not
    // pressed.
    if (window) gdk_window_get_device_position(window, pointer, nullptr, nullptr, &buttons);
    if (!used && (buttons & GDK_BUTTON1_MASK)) {
      // Looks again every 50 ms until the button is let go, so the press ends on the widget on
      // which it began.
      settles_.start(50ms, [this] { followKeyboard(); });
      return;
    }
    // Stores the new state and compares it with the old in one go; moving between the field and
    // the suggestions changes nothing and costs no rebuild.
    if (used != std::exchange(used_, used)) suggest();
  });
}

bool InviteField::handleKey(const GdkEventKey& key) {
  const bool inField = gtk_widget_has_focus(GTK_WIDGET(field_->entry()));
  switch (key.keyval) {
    case GDK_KEY_Down:
      // Handled from the field alone, to step into the list. Inside the list the key is passed on,
      // and so it is when no suggestions show.
      return inField && gtk_widget_get_visible(list_) && gtk_widget_child_focus(list_, GTK_DIR_DOWN);
    case GDK_KEY_Up:
      if (inField) return false;
      // Above the first row there is nothing left to focus, so the arrow returns to the field.
      if (!gtk_widget_child_focus(list_, GTK_DIR_UP)) field_->focus();
      return true;
  }
  return false;
}

}  // namespace app
