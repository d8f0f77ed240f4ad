/*
 * Shows the contacts in one of two forms and rebuilds the content when the layout changes. A
 * narrow window opens a sheet for adding or changing; a wide one keeps a form beside the list.
 * There, a click in the list goes through change(), which asks about unsaved input before edit()
 * replaces the form. The id of the contact being edited is held in edited_, which the list shares.
 */
#include "ui/pages/contacts/contacts_page.h"

#include <algorithm>

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/contacts/add_contact_sheet.h"
#include "ui/widgets/settings/settings_frame.h"

using namespace ui;

namespace app {

namespace {

/// The list, and the button that adds to it in its corner.
class WithButton : public Custom {
 public:
  WithButton(El list, El button) { root().add({list.expand(true, true), button.align(kEnd, kEnd)}); }

 protected:
  void layout(const GtkAllocation& area) override {
    Custom::layout(area);
    raise(children.back());  // else its clicks would go to what has appeared in the list since
  }
};

// Contacts that haven't been read yet count as containing any id, so that a form isn't closed
// merely because the list is missing.
bool isAmong(const AccountData<Contacts>& contacts, std::int64_t id) {
  return !contacts.value || std::ranges::find(*contacts.value, id, &ContactModel::id) != contacts.value->end();
}

}  // namespace

ContactsPage::ContactsPage() {
  contacts_->load();
  const El content = column(0).expand(true, true);
  const El again = iconButton("refresh", texts.commonRefresh, "", [this] { return reload(); }).id("refresh-contacts");
  watch(again, contacts_, &AccountData<Contacts>::loading, [again](bool loading) { again.enabled(!loading); });
  setRoot(column(0, {settingsHeader(texts.settingsContacts, nullptr, again), content}).css("page contacts-page"));
  followLayout(root(), [this, content](bool isWide) {
    // This goes before the content is cleared, because form_ guards sheet_: the check for unsaved
    // changes looks at the sheet only while form_ is set. wide() sets both again.
    form_ = nullptr;
    root().css("wide", isWide);
    content.clear().add(isWide ? wide() : narrow());
  });
  watch(root(), contacts_, [this](const AccountData<Contacts>& contacts) {
    // The contact in the form has gone from the list, so an empty form takes its place, without a
    // question about unsaved input.
    if (edited_->state() && !isAmong(contacts, *edited_->state())) edit(std::nullopt);
  });
}

Task<void> ContactsPage::reload() {
  contacts_->load();
  std::ignore = co_await contacts_->latest();
  const std::string& error = contacts_->state().error;
  if (!error.empty()) showAppToast(root(), error);  // the list tells only if it has nothing else to show
}

El ContactsPage::narrow() {
  const auto change = [this](const ContactModel& contact) { showAddContactSheet(root(), contact); };
  const El content = row(8, {icon("person_add", 20), text(texts.contactAddContact)});
  const El add = pressable(content, texts.contactAddContact, "add-contact", [this] { showAddContactSheet(root()); });
  return make<WithButton>(make<ContactList>(ContactList::Form::narrow, change, edited_), add.id("add-contact"));
}

El ContactsPage::wide() {
  form_ = column(0).css("card contact-form").align(kFill, kStart).size(380, -1).expand(false);
  // form_ has to be set by now, or showForm() would return before it makes the sheet.
  showForm(std::nullopt);
  const El list =
      make<ContactList>(ContactList::Form::wide, [this](const auto& contact) { spawn(change(contact)); }, edited_);
  return limitWidth(1080, row(24, {form_, list.expand(true, true)}).css("contact-panes")).expand(true, true);
}

// Takes a copy, because the list may have replaced its contacts by the time the question is
// answered.
Task<void> ContactsPage::change(ContactModel contact) {
  if (co_await unsaved_.mayBeLost()) edit(contact);
}

void ContactsPage::edit(const std::optional<ContactModel>& contact) {
  showForm(contact);
  if (form_) sheet_->focus();
}

/// A fresh form for every contact, and for a new one.
void ContactsPage::showForm(const std::optional<ContactModel>& contact) {
  // Done even without a form, so that edited_ doesn't keep an old id in the narrow layout.
  edited_->set(contact ? std::optional(contact->id) : std::nullopt);
  if (!form_) return;
  const auto end = [this] { edit(std::nullopt); };
  sheet_ = new AddContactSheet(contact, end, contact ? std::function<void()>(end) : nullptr);
  form_.clear().add(sheet_->root());
}

}  // namespace app
