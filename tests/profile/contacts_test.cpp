#include "profile/profile_test.h"
#include "providers/contact_provider.h"

namespace app {
namespace {

class ContactsPageTest : public ProfileTest {
 protected:
  bool hasKeyboard(const char* id) {
    return waitFor([&] { return find(id) && gtk_window_get_focus(GTK_WINDOW(window)) == find(id); });
  }
};

TEST_F(ContactsPageTest, AddsWhoIsFoundAndForgetsThemWhenTheAddressIsChanged) {
  signIn();
  openAt("/settings");
  click("contacts");
  type("search-users", "be");
  click("found-user");
  ASSERT_TRUE(waitFor([&] { return find("contact-email"); }));
  EXPECT_STREQ(gtk_entry_get_text(GTK_ENTRY(find("contact-email"))), "ben@example.org");
  type("contact-email", "ben.okafor@home.example");
  click("submit");
  ASSERT_TRUE(reads("ben.okafor@home.example"));
  keep("contacts");
  const auto& contacts = *contactsNotifierProvider()->state().value;
  const auto added = std::ranges::find(contacts, "ben.okafor@home.example", &ContactModel::contactEmail);
  EXPECT_FALSE(added->registered);
  EXPECT_FALSE(added->contactUserId);
  EXPECT_TRUE(hasKeyboard("search-users"));  // ready for the next one
}

TEST_F(ContactsPageTest, RemovingTheOneThatIsBeingChangedClearsTheForm) {
  signIn();
  await(contactsNotifierProvider()->addContact("Zoe", "zoe@example.org"));
  openAt("/profile/contacts");
  type("search-contacts", " ZOE");
  ASSERT_TRUE(waitFor([&] { return isShown("Zoe") && !isShown("Ben*"); }));
  click("edit-contact");
  ASSERT_TRUE(reads("Edit contact"));
  EXPECT_TRUE(hasKeyboard("contact-name"));
  click("delete-contact");
  EXPECT_TRUE(reads("Remove Zoe from your contacts?"));
  click("confirm");
  EXPECT_TRUE(reads("Add contact"));
  EXPECT_TRUE(reads("No contacts*"));
}

}  // namespace
}  // namespace app
