// Whom a host is about to invite, and the field in which they are entered: names of contacts, or addresses, one by one
// or a whole column pasted. A screen keeps the record and replaces it whole:
//
//   people = afterTyping(people, "ann@example.org, b")    Ann is in the list, "b" still in the field
//   people = afterEnter(people, contacts)                 the one contact whose name or address has a "b"
//   people = beforeSending(people)                        go on only if there is no error
#pragma once

#include <string>
#include <vector>

#include "data/models/contact_model.h"

namespace app {

/// Addresses that differ only in capitals are the same person's.
struct Invitee {
  std::string name;  ///< may be empty, or the address
  std::string email;

  bool operator==(const Invitee& other) const;
};

struct Invitees {
  std::vector<Invitee> list;
  std::string typed;  ///< what stands in the field
  std::string error;  ///< what is wrong with it

  /// False if somebody is in the list already.
  bool add(const Invitee& invitee);
  bool operator==(const Invitees&) const = default;
};

/// Takes the addresses that are followed by a comma, a semicolon or a line break. Whatever isn't an address stays in
/// the field.
Invitees afterTyping(Invitees now, const std::string& text);
/// Takes a complete address as it stands there, else the only contact that matches.
Invitees afterEnter(Invitees now, const std::vector<ContactModel>& contacts);
/// Takes what is complete, so that nobody is forgotten in the field.
Invitees beforeSending(Invitees now);

/// The contacts to offer: those with the typed text in their name or address who are not in the list.
std::vector<ContactModel> matchingContacts(const std::vector<ContactModel>& contacts, const Invitees& now);
/// Whether to offer the typed text itself: an address that is neither in the list nor a contact's.
bool canAddTyped(const std::vector<ContactModel>& contacts, const Invitees& now);

}  // namespace app
