// The user's address book, and finding people who have an account.
#pragma once

#include "data/repositories/contact_repository.h"
#include "providers/account_notifier.h"

namespace app {

/// By name, as the language of the interface sorts.
using Contacts = std::vector<ContactModel>;

/// Changes show in the list once the service has answered.
class ContactsNotifier : public AccountNotifier<Contacts> {
 public:
  ContactsNotifier();

  /// `userId` is that of a contact who has an account.
  Task<Result<ContactModel>> addContact(std::string name, std::string email, std::optional<std::int64_t> userId = {});
  Task<Result<>> updateContact(std::int64_t id, std::string name, std::string email);
  Task<Result<>> deleteContact(std::int64_t id);

 private:
  const std::shared_ptr<ContactRepository> contacts_ = contactRepositoryProvider();
};
inline Provider<ContactsNotifier> contactsNotifierProvider{Keep::always};

/// The people found by a text. With fewer than two letters nobody is found, and the service isn't asked.
class UserSearchNotifier : public AccountNotifier<std::vector<UserModel>> {
 public:
  explicit UserSearchNotifier(const std::string& text);
};
inline Provider<UserSearchNotifier, std::string> userSearchProvider;

}  // namespace app
