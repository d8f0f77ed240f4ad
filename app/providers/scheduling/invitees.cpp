/*
 * Turns typed or pasted text into a list of people to invite. The three steps take the record by
 * value and give back a changed one. afterTyping() and beforeSending() share takeAddresses(),
 * which splits the text; afterEnter() looks among the contacts first and falls back on
 * beforeSending(). People are compared by address alone, so a second name for the same address
 * adds nobody.
 */
#include "providers/scheduling/invitees.h"

#include <algorithm>
#include <set>

#include "core/utils/email_validation.h"
#include "core/utils/text.h"
#include "l10n/texts.h"

namespace app {
namespace {

constexpr const char* kSeparators = ",;\r\n";

bool hasAddress(const ContactModel& contact, const std::string& address) {
  return lowerCase(trimmed(contact.contactEmail)) == lowerCase(trimmed(address));
}

/// Takes the addresses in front of the last separator; the others stay, as they were written.
void takeAddresses(Invitees& people, const std::string& text) {
  people.typed.clear();
  people.error.clear();
  std::size_t begin = 0;
  for (std::size_t end; (end = text.find_first_of(kSeparators, begin)) != text.npos; begin = end + 1) {
    const std::string piece = text.substr(begin, end - begin);
    // The empty piece between the \r and \n of a pasted line is dropped here.
    if (trimmed(piece).empty()) continue;
    if (isValidEmail(piece)) {
      people.add({.name = trimmed(piece), .email = trimmed(piece)});
    } else {
      // A piece that is no address goes back with its separator, a line break as comma and space:
      // "b\n" becomes "b, ".
      const bool isLine = text[end] == '\r' || text[end] == '\n';
      people.typed += piece + (isLine ? ", " : text.substr(end, 1));
      people.error = texts.contactInvalidEmailAddress;
    }
  }
  if (begin > 0 && people.typed.empty()) begin = std::min(text.find_first_not_of(' ', begin), text.size());
  people.typed += text.substr(begin);
}

}  // namespace

bool Invitee::operator==(const Invitee& other) const { return lowerCase(email) == lowerCase(other.email); }

bool Invitees::add(const Invitee& invitee) {
  if (std::ranges::find(list, invitee) != list.end()) return false;
  list.push_back(invitee);
  return true;
}

Invitees afterTyping(Invitees now, const std::string& text) {
  takeAddresses(now, text);
  return now;
}

Invitees afterEnter(Invitees now, const std::vector<ContactModel>& contacts) {
  if (trimmed(now.typed).empty()) return now;
  const auto known = std::ranges::find_if(contacts, [&](const auto& one) { return hasAddress(one, now.typed); });
  const auto matches = matchingContacts(contacts, now);
  const bool isAddress = isValidEmail(now.typed);
  // A text that fits no contact, or several, is treated as an address and so gets the error.
  if (!isAddress && matches.size() != 1) return beforeSending(std::move(now));
  if (isAddress && known == contacts.end()) return beforeSending(std::move(now));
  const ContactModel& meant = isAddress ? *known : matches.front();
  now.add({.name = meant.contactName, .email = meant.contactEmail});
  // Only the list goes on, which empties the field and its error, even if the person was in the
  // list already.
  return {.list = std::move(now.list)};
}

Invitees beforeSending(Invitees now) {
  // The added line break completes the last piece, which would otherwise stay in the field
  // unchecked.
  takeAddresses(now, now.typed + "\n");
  if (now.typed.ends_with(", ")) now.typed.resize(now.typed.size() - 2);  // nothing follows
  return now;
}

std::vector<ContactModel> matchingContacts(const std::vector<ContactModel>& contacts, const Invitees& now) {
  std::set<std::string> invited;
  for (const auto& invitee : now.list) invited.insert(lowerCase(invitee.email));
  // If nothing is left to search for, every contact fits, and only those already invited are left
  // out.
  const std::string typed = forSearch(trimmed(now.typed));
  std::vector<ContactModel> matches;
  for (const auto& contact : contacts) {
    const bool fits = forSearch(contact.contactEmail).contains(typed) || forSearch(contact.contactName).contains(typed);
    if (fits && !invited.contains(lowerCase(trimmed(contact.contactEmail)))) matches.push_back(contact);
  }
  return matches;
}

bool canAddTyped(const std::vector<ContactModel>& contacts, const Invitees& now) {
  const Invitee typed{.email = trimmed(now.typed)};
  return isValidEmail(typed.email) && std::ranges::find(now.list, typed) == now.list.end() &&
         std::ranges::none_of(contacts, [&](const auto& contact) { return hasAddress(contact, typed.email); });
}

}  // namespace app
