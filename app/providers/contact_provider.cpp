/*
 * Keeps the list of contacts sorted by name, and searches for users by text. Each change goes to
 * the repository first; only if that succeeds is the list altered, with the contact as the
 * repository returned it, so a failure leaves the list as it was and goes back to the caller.
 */
#include "providers/contact_provider.h"

#include <algorithm>

#include "core/utils/text.h"
#include "l10n/name_order.h"
#include "toolkit/async/keep_running.h"

namespace app {

/// Those without a name are shown, and sorted, by their address.
static void sortByName(Contacts& contacts) {
  std::ranges::sort(contacts, [](const ContactModel& one, const ContactModel& other) {
    const auto name = [](const ContactModel& contact) -> const std::string& {
      return contact.contactName.empty() ? contact.contactEmail : contact.contactName;
    };
    const auto order = compareNames(name(one), name(other));
    // Contacts with equal names are ordered by address, so that their order doesn't depend on how
    // the list came in.
    return order == 0 ? one.contactEmail < other.contactEmail : order < 0;
  });
}

static Task<Result<Contacts>> fetchContacts() {
  auto contacts = co_await contactRepositoryProvider()->getContacts();
  if (contacts) sortByName(*contacts);
  co_return contacts;
}

ContactsNotifier::ContactsNotifier() : AccountNotifier(fetchContacts) {}

Task<Result<ContactModel>> ContactsNotifier::addContact(std::string name, std::string email,
                                                        std::optional<std::int64_t> userId) {
  // Holds the notifier until the coroutine ends, since `apply` needs it after the wait even if
  // everybody else has let go of it.
  const auto self = shared_from_this();
  const KeepRunning untilSaved;
  const auto added = co_await inTurn(contacts_->addContact(std::move(name), std::move(email), userId));
  if (added) {
    apply([&](Contacts& contacts) {
      contacts.push_back(*added);
      sortByName(contacts);
    });
  }
  co_return added;
}

Task<Result<>> ContactsNotifier::updateContact(std::int64_t id, std::string name, std::string email) {
  const auto self = shared_from_this();
  const KeepRunning untilSaved;
  const auto updated = co_await inTurn(contacts_->updateContact(id, std::move(name), std::move(email)));
  if (updated) {
    apply([&](Contacts& contacts) {
      // Without a contact of this id nothing is replaced. Sorting follows because a new name may
      // belong elsewhere in the list.
      std::ranges::replace(contacts, id, *updated, &ContactModel::id);
      sortByName(contacts);
    });
  }
  co_return done(updated);
}

Task<Result<>> ContactsNotifier::deleteContact(std::int64_t id) {
  const auto self = shared_from_this();
  const KeepRunning untilSaved;
  const auto deleted = co_await inTurn(contacts_->deleteContact(id));
  if (deleted) {
    // Erasing keeps the order of the others, so there is no need to sort.
    apply([&](Contacts& contacts) { std::erase_if(contacts, [&](const auto& contact) { return contact.id == id; }); });
  }
  co_return deleted;
}

static Task<Result<std::vector<UserModel>>> searchUsers(std::string text) {
  // Counts characters, not bytes: "é" takes two bytes in UTF-8 but is one letter, and finds
  // nobody. The text comes in trimmed, so spaces around it don't help it reach two.
  if (g_utf8_strlen(text.c_str(), -1) < 2) co_return std::vector<UserModel>();
  co_return co_await contactRepositoryProvider()->searchUsers(text);
}

UserSearchNotifier::UserSearchNotifier(const std::string& text)
    : AccountNotifier([wanted = trimmed(text)] { return searchUsers(wanted); }) {}

}  // namespace app
