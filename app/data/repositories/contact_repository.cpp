/*
 * Loads, changes and searches a user's contacts on the server. Each call sends its request, has
 * the reply read as records or as a bare success, and passes the result through said(), so that a
 * failure without a message gets one. Nothing is cached here: after a change, a list loaded
 * earlier is out of date.
 */
#include "data/repositories/contact_repository.h"

#include "data/datasources/replies.h"
#include "l10n/in_english.h"

namespace app {
namespace {

/// In English, `otherwise` tells of a failure that has no words of its own.
template <class T>
Result<T> said(Result<T> result, const char* otherwise) {
  // A message that is already there stays, and so does the rest of the error; only an empty
  // message is replaced.
  if (!result && result.error().message.empty()) result.error().message = inEnglish(otherwise);
  return result;
}

}  // namespace

Task<Result<std::vector<ContactModel>>> ContactRepository::getContacts() {
  const auto reply = co_await client_->get("/users/me/contacts");
  co_return said(recordsIn<ContactModel>(reply, "contacts"), "Failed to load contacts");
}

Task<Result<ContactModel>> ContactRepository::addContact(std::string name, std::string email,
                                                         std::optional<std::int64_t> userId) {
  ValueMap contact{{"contactName", name}, {"contactEmail", email}};
  // Left out, not sent as null, when the contact is not tied to a known user.
  if (userId) contact["contactUserId"] = *userId;
  const auto reply = co_await client_->post("/users/me/contacts", contact);
  co_return said(recordIn<ContactModel>(reply, "contact"), "Failed to add contact");
}

// Name and email are both sent, so a caller that changes one must pass the other as it was.
Task<Result<ContactModel>> ContactRepository::updateContact(std::int64_t id, std::string name, std::string email) {
  const ValueMap contact{{"contactName", name}, {"contactEmail", email}};
  const auto reply = co_await client_->put({"/users/me/contacts/{}", id}, contact);
  co_return said(recordIn<ContactModel>(reply, "contact"), "Failed to update contact");
}

Task<Result<>> ContactRepository::deleteContact(std::int64_t id) {
  const auto reply = co_await client_->remove({"/users/me/contacts/{}", id});
  co_return said(removed(reply), "Failed to delete contact");
}

Task<Result<std::vector<UserModel>>> ContactRepository::searchUsers(std::string text) {
  // The text is sent as it was typed, even when it is empty.
  const auto reply = co_await client_->get("/users/search", {.query = {{"q", text}}});
  co_return said(recordsIn<UserModel>(reply, "users"), "Failed to search users");
}

}  // namespace app
