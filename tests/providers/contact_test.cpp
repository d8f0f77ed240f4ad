/*
 * Runs the contact list and the user search against the test server. The tests change contacts
 * through the notifier, through the repository behind its back, and while a load is under way,
 * then compare the names in the order the notifier holds them. Several steps are started without
 * waiting on purpose, so their order matters.
 */
#include "providers/contact_provider.h"

#include "l10n/texts.h"
#include "providers/signed_in.h"

namespace app {
namespace {

class AddressBook : public SignedIn {
 protected:
  std::string names() const {
    std::string all;
    // A list that is not loaded yet reads as an empty one, so waiting on names() is possible at
    // any time.
    for (const auto& contact : contacts->state().value.value_or(Contacts())) all += contact.contactName + ", ";
    return all;
  }
  ContactModel add(const std::string& name) {
    // The counter gives each contact an address of its own. A refused call ends the test here, as
    // value() throws on an empty result.
    return await(contacts->addContact(name, std::to_string(++count_) + "@example.com")).value();
  }

  std::shared_ptr<ContactsNotifier> contacts = contactsNotifierProvider();

 private:
  int count_ = 0;
};

TEST_F(AddressBook, IsAlwaysSortedAsTheLanguageSorts) {
  // By bytes, "eve" would come after "Zoë", and "Ångström" and "Émile" last of all.
  for (const char* name : {"eve", "Émile", "Zoë", "Ångström"}) add(name);
  EXPECT_EQ(names(), "Ångström, Ben Okafor, Émile, eve, Lena Fox, Zoë, ");
  // The last one is Zoë. Renamed to Carl she keeps her id but has to move to the third place.
  const auto id = contacts->state().value->back().id;
  EXPECT_TRUE(await(contacts->updateContact(id, "Carl", "carl@example.com")));
  EXPECT_EQ(names(), "Ångström, Ben Okafor, Carl, Émile, eve, Lena Fox, ");
  contacts->load();
  ASSERT_TRUE(waitFor([&] { return !contacts->state().loading; }));
  EXPECT_EQ(names(), "Ångström, Ben Okafor, Carl, Émile, eve, Lena Fox, ");
  EXPECT_TRUE(await(contactRepositoryProvider()->deleteContact(id)));  // on another device
  // The server no longer has this contact, yet deleting it must succeed and take it off the list.
  EXPECT_TRUE(await(contacts->deleteContact(id)));
  EXPECT_EQ(names(), "Ångström, Ben Okafor, Émile, eve, Lena Fox, ");
}

TEST_F(AddressBook, KeepsWhoWasAddedWhileItWasLoaded) {
  // Not awaited: the answer may have been put together before Zoë was added, and must not drop her
  // when it arrives.
  contacts->load();
  add("Zoë");
  contacts->load();
  const auto added = start(contacts->addContact("Carl", "carl@example.com"));
  EXPECT_TRUE(await(added));
  EXPECT_FALSE(contacts->state().loading);
  EXPECT_EQ(names(), "Ben Okafor, Carl, Lena Fox, Zoë, ");
}

TEST_F(AddressBook, LoadsWhenSomebodyIsAddedToAListThatIsNotKnown) {
  // Anna's own load has to be over first, or it could use up the refusal meant for Ben's.
  ASSERT_TRUE(waitFor([&] { return contacts->state().value.has_value(); }));
  refuse("GET /users/me/contacts");
  signIn("ben");
  ASSERT_TRUE(waitFor([&] { return !contacts->state().error.empty(); }));
  add("Zoë");
  // Anna Berger was never loaded before, so seeing her proves that adding led to a load of the
  // whole list.
  EXPECT_TRUE(waitFor([&] { return names() == "Anna Berger, Zoë, "; }));
}

TEST_F(AddressBook, FindsPeopleByTwoLettersOrMore) {
  const auto found = [](const char* text) {
    const auto search = userSearchProvider(text);
    waitFor([&] { return !search->state().loading; });
    return search->state().value.value().size();
  };
  // Spaces are cut off before counting, and letters count, not bytes: "é" is one letter though two
  // bytes in UTF-8. Nothing is even sent to the server.
  EXPECT_EQ(found(" é "), 0);
  EXPECT_EQ(server.count("GET /users/search"), 0);
  EXPECT_EQ(found(" be "), 1);
}

}  // namespace
}  // namespace app
