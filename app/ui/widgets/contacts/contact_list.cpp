/*
 * Draws the contacts as rows, with a search field above them in the wide form, and puts a notice
 * in their place when no row is left to show. A change of the contacts' state or of the search
 * text leads to refresh(), which filters a copy of the contacts, asks notice() whether something
 * else has to stand there, and hands the result over to be drawn by contactRow(). Presses in a row
 * go to the edit callback or to remove(), which asks first and then deletes through the notifier.
 * remove() doesn't touch the rows itself.
 */
#include "ui/widgets/contacts/contact_list.h"

#include "core/utils/text.h"
#include "services/api_error_text.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/search_field.h"

using namespace ui;

namespace app {

namespace {

struct Notice {
  const char* icon;
  std::string title, message;
};

El noticeView(const Notice& parts) {
  const El view = column(8, {icon(parts.icon, 48).css("contact-notice"), paragraph(parts.title, "strong").centered()});
  if (!parts.message.empty()) view.add(paragraph(parts.message, "secondary").centered());
  return view.align(kCenter, kCenter).expand(true, true);
}

// `wanted` has to have gone through forSearch() already, because only the contact's side is
// converted here. A hit anywhere in the name or the address is enough.
bool matches(const ContactModel& contact, const std::string& wanted) {
  return forSearch(contact.contactName).find(wanted) != std::string::npos ||
         forSearch(contact.contactEmail).find(wanted) != std::string::npos;
}

}  // namespace

ContactList::ContactList(Form form, Edit edit, std::shared_ptr<EditedContact> edited)
    : form_(form), edit_(std::move(edit)), edited_(std::move(edited)) {
  list_ = scroll(column(0, {rows_->root()}).css("contact-rows", form_ == Form::narrow)).expand(true, true);
  notice_ = column(0).expand(true, true);
  const El body = column(0, {list_, notice_}).expand(true, true);
  if (form_ == Form::wide) {
    // toolbar() sets search_, so it has to run before the handler is attached below. In the narrow
    // form search_ stays null, and whoever reads it must check.
    setRoot(column(12, {toolbar(), body.css("card contact-list")}));
    search_->onChange([this] {
      rowsAsRead_.forget();
      refresh();
    });
  } else {
    setRoot(body);
  }
  // In the narrow form this is the only way into refresh(). It comes after setRoot() because the
  // watch is tied to the root.
  watch(root(), contacts_, [this](const auto&) { refresh(); });
}

El ContactList::toolbar() {
  search_ = searchField("search-contacts", texts.contactSearchHint);
  return row(16, {count_.expand(), limitWidth(260, search_->root()).align(kEnd, kCenter)}).css("compact");
}

void ContactList::refresh() {
  const auto& known = contacts_->state().value;
  // A copy, since the filter below erases from it and the notifier's own list has to stay whole.
  // Contacts that aren't loaded yet count as an empty list here, and notice() tells the two apart.
  Contacts found = known.value_or(Contacts());
  // Counted before the filter: with 12 contacts of which 3 match, the label still says 12. It is
  // blank until the contacts are known.
  count_.text(known ? texts.contactCountLabel(std::int64_t(found.size())) : "");
  // A search of nothing but blanks is trimmed to "" and so filters nothing.
  const std::string wanted = search_ ? forSearch(trimmed(search_->value())) : "";
  if (!wanted.empty()) std::erase_if(found, [&](const ContactModel& contact) { return !matches(contact, wanted); });

  const El notice = this->notice(found);
  // Emptied each time, or the new notice would be added below the last one. Either the notice or
  // the list is visible, not both.
  notice_.clear().visible(notice != nullptr);
  if (notice) notice_.add(scroll(notice).expand(true, true));
  list_.visible(!notice);
  rowsAsRead_.showIn(*rows_, found, &ContactModel::id, [this](const auto& contact) { return contactRow(contact); });
}

// The order of the cases matters. With 5 contacts and no match it says so, even if the last load
// failed. An error goes before the spinner, so a failed first load offers a retry and doesn't seem
// to go on for ever. Only a list that was loaded without error and is empty gets the text for
// having no contacts yet.
El ContactList::notice(const Contacts& found) const {
  const auto& [contacts, loading, error] = contacts_->state();
  if (!found.empty()) return nullptr;
  if (contacts && !contacts->empty()) return noticeView({"search_off", texts.contactNoMatches, ""});
  if (!error.empty()) {
    return errorStateView({.title = error, .retryLabel = texts.commonRetry, .onRetry = [this] { contacts_->load(); }});
  }
  if (!contacts) return spinner(36).align(kCenter, kCenter).expand(true, true);
  const char* blurb = form_ == Form::wide ? texts.contactEmptyWideBlurb : texts.contactNoContactsBlurb;
  return noticeView({"contacts", texts.contactNoContactsYet, blurb});
}

El ContactList::contactRow(const ContactModel& contact) {
  const El name = row(4, {text(contact.contactName, "strong")});
  if (contact.registered) {
    name.add(icon("verified_user-fill", 14).css("contact-registered").tooltip(texts.contactRegisteredTooltip));
  }
  const El email = text(contact.contactEmail, "caption contact-email").align(kStart);
  const El face = make<UserAvatar>(UserAvatarOptions{
      .radius = 20, .profilePictureUrl = contact.profilePictureUrl.value_or(""), .label = contact.initials()});
  const El line = row(12, {face, column(2, {name, email}).expand().align(kFill, kCenter)}).css("contact-line");
  const El whole = column(0, {line, divider()}).label(contact.contactName).description(contact.contactEmail);

  // The narrow row has one button with a menu; the wide one has a button for each action, and the
  // mark of the contact being edited.
  if (form_ == Form::narrow) {
    enum class Choice { edit, remove };
    // The handlers hold a copy of the contact, because the reference passed in needn't last until
    // somebody presses. Both branches of the choice have to be of type void, so the removal is
    // spawned here and not returned as in the wide form.
    line.add(anchoredMenuButton(
        iconButton("more_vert", texts.commonMore, "", nullptr, 20).id("contact-menu").align(kEnd, kCenter),
        [] {
          return std::vector<MenuItem<Choice>>{{Choice::edit, texts.contactEditAction, "edit"},
                                               {Choice::remove, texts.commonDelete, "delete", {.destructive = true}}};
        },
        [this, contact](Choice choice) { choice == Choice::edit ? edit_(contact) : spawn(remove(contact)); }));
    return whole;
  }
  // The contact's name is part of the label, since the same two buttons stand in each row and
  // would otherwise all be announced alike.
  const auto button = [&](const char* symbol, const char* name, Action onClick) {
    const El made = iconButton(symbol, name, "contact-do", std::move(onClick), 18).align(kEnd, kCenter);
    return made.label(std::string(name) + ": " + contact.contactName);
  };
  line.add({button("edit", texts.contactEditAction, [this, contact] { edit_(contact); }).id("edit-contact"),
            button("delete", texts.commonDelete, [this, contact] { return remove(contact); }).id("delete-contact")});
  // Sets or takes away the mark as forms open and close, without building the row anew. With no
  // form open, `edited` is empty and equals no id.
  watch(line, edited_, [line, id = contact.id](const auto& edited) { line.css("edited", edited == id); });
  return whole;
}

// Takes the contact by value: the coroutine waits for the dialog and then for the server, and a
// reference into the row might not last that long.
Task<void> ContactList::remove(ContactModel contact) {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.contactDeleteTitle,
                                                    .message = texts.contactDeleteConfirm(contact.contactName),
                                                    .confirmLabel = texts.commonDelete,
                                                    .kind = AppModalKind::destructive});
  // Anything but a yes leaves the contact alone.
  if (yes != true) co_return;
  const auto removed = co_await contacts_->deleteContact(contact.id);
  if (!removed) showAppToast(root(), apiErrorText(removed.error()));
  // Reached after a failure too. It leaves the keyboard alone if it is still somewhere in this
  // widget, and does nothing in the narrow form, which has no search field.
  if (search_ && !focusOf(root())) search_->focus();  // the keyboard was in the row that is gone
}

}  // namespace app
