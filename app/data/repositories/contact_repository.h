// The user's address book, and the directory of users.
#pragma once

#include "core/network/api_client.h"
#include "data/models/contact_model.h"
#include "data/models/user_model.h"

namespace app {

class ContactRepository : public Lifetime {
 public:
  explicit ContactRepository(std::shared_ptr<ApiClient> client = apiClientProvider()) : client_(std::move(client)) {}

  Task<Result<std::vector<ContactModel>>> getContacts();
  /// `userId` is that of a contact who has an account.
  Task<Result<ContactModel>> addContact(std::string name, std::string email, std::optional<std::int64_t> userId = {});
  Task<Result<ContactModel>> updateContact(std::int64_t id, std::string name, std::string email);
  Task<Result<>> deleteContact(std::int64_t id);
  Task<Result<std::vector<UserModel>>> searchUsers(std::string text);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<ContactRepository> contactRepositoryProvider{Keep::always};

}  // namespace app
