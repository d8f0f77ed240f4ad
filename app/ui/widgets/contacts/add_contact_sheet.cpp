/*
 * Adds a contact or edits one in a form of two parts: a user search, and fields for name and
 * email. A new contact starts with the search; pick() copies the chosen user into the fields and
 * switches to them, while an existing contact has the fields alone. save() checks the form, waits
 * for the contact service, then calls done_ or shows the failure. The search and the mode switch
 * are made only for a new contact, so code that serves both cases tests for them or for existing_.
 */
#include "ui/widgets/contacts/add_contact_sheet.h"

#include "core/utils/email_validation.h"
#include "core/utils/text.h"
#include "services/api_error_text.h"

using namespace ui;

namespace app {

namespace {

// If one name is missing, trimming removes the stray space; if both are, the username stands in.
std::string nameOf(const UserModel& user) {
  const std::string name = trimmed(user.firstName.value_or("") + " " + user.lastName.value_or(""));
  return name.empty() ? user.username : name;
}

// An empty string from these two checks means that the value is fine.
std::string wrongName(const std::string& value) { return trimmed(value).empty() ? texts.contactNameRequired : ""; }
std::string wrongEmail(const std::string& value) {
  const std::string email = trimmed(value);
  if (email.empty()) return texts.contactEmailRequired;
  return isValidEmail(email) ? "" : texts.contactEmailInvalid;
}

El note(const std::string& message, const char* look = "secondary") {
  return paragraph(message, look).centered().align(kCenter, kCenter).expand(true, true);
}

El userRow(const UserModel& user, Action pick) {
  const El face = make<UserAvatar>(UserAvatarOptions{
      .radius = 18, .profilePictureUrl = user.profilePictureUrl.value_or(""), .label = user.initials()});
  const El words = column(0, {text(nameOf(user)), text(user.email, "caption contact-email").align(kStart)});
  return pressable(row(12, {face, words.expand().align(kFill, kCenter)}), nameOf(user), "menu-item found-user",
                   std::move(pick))
      .id("found-user")
      .description(user.email);
}

// addressPart() names this as app::save, because there a plain save means the member function.
El save(const std::string& label, Action onClick) { return appModalPrimaryButton(label, std::move(onClick)); }

}  // namespace

AddContactSheet::AddContactSheet(const std::optional<ContactModel>& existing, std::function<void()> done,
                                 std::function<void()> cancel)
    : existing_(existing), done_(std::move(done)) {
  const char* title = existing_ ? texts.contactEditContact : texts.contactAddContact;
  const El header = row(8, {text(title, "subtitle").expand()});
  if (cancel) {
    const El cross = iconButton("close", texts.commonCancel, "close-mark", std::move(cancel), 14);
    header.add(form_.control(cross.id("close-contact").align(kEnd, kCenter)));
  }
  addressPart_ = addressPart();
  setRoot(column(16, {header}).label(title));
  if (!existing_) {
    searchPart_ = searchPart();
    modes_ = new SettingsRadioGroup<Mode>(
        title, {{Mode::search, texts.contactSearchUsers}, {Mode::byEmail, texts.contactByEmail}}, Mode::search,
        [this](Mode mode) { show(mode); });
    root().add({modes_->root().id("contact-mode"), searchPart_});
  }
  root().add(addressPart_);
  show(existing_ ? Mode::byEmail : Mode::search);
}

void AddContactSheet::focus() { existing_ ? form_["contact-name"].focus() : search_->focus(); }

bool AddContactSheet::isChanged() {
  if (form_.isLocked()) return false;  // what is being sent arrives, even if the form is closed
  // A new contact is compared with a default model, so text in the search alone does not count as
  // a change.
  const ContactModel before = existing_.value_or(ContactModel());
  return form_["contact-name"].value() != before.contactName || form_["contact-email"].value() != before.contactEmail;
}

El AddContactSheet::searchPart() {
  search_ = new TextField({.id = "search-users",
                           .label = texts.contactSearchUsers,
                           .hint = texts.contactSearchByNameHint,
                           .icon = "search",
                           .caption = TextFieldOptions::Caption::none});
  search_->onChange([this] { pause_.start(std::chrono::milliseconds(400), [this] { search(); }); });
  results_ = column(0).css("found-users").size(-1, int(260 / textFactor()));  // the form must fit a low window
  // With the field still empty this puts the hint to type into results_, which must exist by now.
  search();
  return column(12, {search_->root(), results_});
}

El AddContactSheet::addressPart() {
  const ContactModel contact = existing_.value_or(ContactModel());
  return column(
      16,
      {
          form_.field(
              {.id = "contact-name", .label = texts.contactNameLabel, .value = contact.contactName, .icon = "person"},
              wrongName),
          form_.field({.id = "contact-email",
                       .label = texts.contactEmailLabel,
                       .value = contact.contactEmail,
                       .icon = "alternate_email"},
                      wrongEmail),
          form_.submitButton(app::save, existing_ ? texts.contactSaveChanges : texts.contactAddContact),
      });
}

void AddContactSheet::show(Mode mode) {
  if (modes_) modes_->setValue(mode);
  if (searchPart_) searchPart_.visible(mode == Mode::search);
  addressPart_.visible(mode == Mode::byEmail);
}

void AddContactSheet::search() {
  const std::string wanted = search_->value();
  results_.clear();
  // Counts characters, not bytes: a single "é" is two bytes in UTF-8 but still too short to search
  // for.
  if (g_utf8_strlen(trimmed(wanted).c_str(), -1) < 2) {
    results_.add(note(texts.contactTypeToSearch));
    return;
  }
  // Each search fills a column of its own, so a late answer to an earlier one does not land among
  // the new results.
  const El found = column(0).expand(true, true);
  results_.add(found);
  watch(found, userSearchProvider(wanted), [this, found](const AccountData<std::vector<UserModel>>& users) {
    found.clear();
    // An error comes first, even if there is a value; with neither, the answer is still awaited
    // and the spinner turns.
    if (!users.error.empty()) {
      found.add(note(texts.contactSearchFailed(users.error), "field-error"));
    } else if (!users.value) {
      found.add(spinner(28));
    } else if (users.value->empty()) {
      found.add(note(texts.contactNoUsersFound));
    } else {
      const El list = column(0);
      // The user is copied into the action, which runs long after this loop variable is gone.
      for (const UserModel& user : *users.value) list.add(userRow(user, [this, user] { pick(user); }));
      found.add(scroll(list).expand(true, true));
    }
  });
}

void AddContactSheet::pick(const UserModel& user) {
  picked_ = user;
  form_["contact-name"].setValue(nameOf(user));
  form_["contact-email"].setValue(user.email);
  // The part must be visible before its field can take the focus.
  show(Mode::byEmail);
  form_["contact-name"].focus();
}

Task<void> AddContactSheet::save() {
  if (!form_.validate()) co_return;
  // Read before the wait, so that what was checked is what is sent.
  const std::string name = trimmed(form_["contact-name"].value()), email = trimmed(form_["contact-email"].value());
  form_.lock(true, true);
  std::string failure;
  if (existing_) {
    const auto updated = co_await contacts_->updateContact(existing_->id, name, email);
    if (!updated) failure = apiErrorText(updated.error());
  } else {
    // The id of the picked user goes along only while the email still matches, whatever its case.
    // A changed name keeps the id, a changed email sends the contact without one.
    const bool isPicked = picked_ && lowerCase(picked_->email) == lowerCase(email);
    const auto added =
        co_await contacts_->addContact(name, email, isPicked ? std::optional(picked_->id) : std::nullopt);
    if (!added) failure = apiErrorText(added.error());
  }
  // Unlocked before the failure is shown, so that the entries can be corrected and sent again.
  form_.lock(false, false);
  if (!failure.empty()) {
    showAppToast(root(), failure);
    co_return;
  }
  const auto done = done_;  // a copy, because it removes the form with its members
  done();
}

void showAddContactSheet(GtkWidget* context, const std::optional<ContactModel>& existing) {
  std::ignore = showAppModal<bool>(context, [&](Close<bool> close) {
    // Saving and the cross end the dialog in the same way, and its answer is ignored.
    const auto end = [close] { close(true); };
    auto* sheet = new AddContactSheet(existing, end, end);
    sheet->focus();
    return askToDiscardIf(sheet->root(), [sheet] { return sheet->isChanged(); });
  });
}

}  // namespace app
