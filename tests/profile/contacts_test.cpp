/*
 * Uses the contacts page as a signed-in person would: finding somebody, changing and removing
 * contacts, and being asked before typed text is lost. Contacts come from the practice server or
 * are added through the provider before the page opens. Since controls of the same name appear
 * once per contact, the tests narrow the list by a search before they click one, and wait until
 * the others have gone.
 */
#include "profile/profile_test.h"
#include "providers/contact_provider.h"

namespace app {
namespace {

class ContactsPageTest : public ProfileTest {
 protected:
  bool hasKeyboard(const char* id) {
    // Looks the control up again on each try. Without the first check a missing control would
    // equal a window without focus, as both are null.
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
  // The account that was found belongs to the old address, so the new one must not keep its user
  // id.
  EXPECT_FALSE(added->registered);
  EXPECT_FALSE(added->contactUserId);
  EXPECT_TRUE(hasKeyboard("search-users"));  // ready for the next one
}

TEST_F(ContactsPageTest, RemovingTheOneThatIsBeingChangedClearsTheForm) {
  signIn();
  await(contactsNotifierProvider()->addContact("Zoe", "zoe@example.org"));
  openAt("/profile/contacts");
  // The space in front and the capitals must not matter to the search.
  type("search-contacts", " ZOE");
  ASSERT_TRUE(waitFor([&] { return isShown("Zoe") && !isShown("Ben*"); }));
  click("edit-contact");
  ASSERT_TRUE(reads("Edit contact"));
  EXPECT_TRUE(hasKeyboard("contact-name"));
  click("delete-contact");
  EXPECT_TRUE(reads("Remove Zoe from your contacts?"));
  click("confirm");
  EXPECT_TRUE(reads("Add contact"));
  // The search still stands, and Zoe was its only match.
  EXPECT_TRUE(reads("No contacts*"));
}

TEST_F(ContactsPageTest, AsksBeforeWhatWasTypedIsLost) {
  const auto nameIs = [&](const char* name) {
    // Compares the text; without std::string it would compare two pointers.
    return waitFor([&] { return gtk_entry_get_text(GTK_ENTRY(find("contact-name"))) == std::string(name); });
  };
  // Cancels the question and makes sure that the typed name is still in the form.
  const auto keepEditing = [&] {
    ASSERT_TRUE(reads("Discard changes?"));
    click("cancel");
    ASSERT_TRUE(gone("confirm"));
    EXPECT_TRUE(nameIs("Zoe Hart"));
  };
  signIn();
  await(contactsNotifierProvider()->addContact("Zoe", "zoe@example.org"));
  openAt("/profile/contacts");
  // Nothing is searched for yet, so this is the first contact in the list.
  click("edit-contact");
  ASSERT_TRUE(nameIs("Ben Okafor"));
  type("search-contacts", "zoe");
  ASSERT_TRUE(waitFor([&] { return !isShown("Ben Okafor"); }));
  click("edit-contact");
  ASSERT_TRUE(nameIs("Zoe")) << "nothing was typed";

  type("contact-name", "Zoe Hart");
  type("search-contacts", "ben");
  ASSERT_TRUE(reads("Ben Okafor"));
  click("edit-contact");
  keepEditing();
  // Leaving the page has to ask just as changing to another contact does.
  appRouterProvider()->go("/home");
  keepEditing();
  // This time the typed name is given up, and the form goes on to Ben.
  click("edit-contact");
  click("confirm");
  EXPECT_TRUE(nameIs("Ben Okafor"));
}

TEST_F(ContactsPageTest, CanBeLoadedAgainAfterARefusalWithoutWords) {
  signIn();
  // With an empty message the page has to find words of its own.
  server->act("rest/fail", {{"call", "GET /users/me/contacts"}, {"message", ""}});
  openAt("/profile/contacts");
  EXPECT_TRUE(reads("Failed to load contacts"));
  click("retry");
  EXPECT_TRUE(reads("Ben Okafor"));

  // Set again, because the retry above got through.
  server->act("rest/fail", {{"call", "GET /users/me/contacts"}, {"message", ""}});
  click("refresh-contacts");
  EXPECT_TRUE(reads("Failed to load contacts"));  // and what was known stays
  EXPECT_TRUE(isShown("Ben Okafor"));
}

TEST_F(ContactsPageTest, TheLastOfManyCanBeReachedBesideTheButtonThatAddsOne) {
  signIn();
  server->act("fill", {{"contacts", "40"}});
  openAt("/profile/contacts");
  resize({480, 720});
  ASSERT_TRUE(sees("contact-menu"));
  driver::settle();  // only then does the list know how long it is
  GtkWidget* scroller = gtk_widget_get_ancestor(find("contact-menu"), GTK_TYPE_SCROLLED_WINDOW);
  GtkAdjustment* place = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(scroller));
  // GTK stops at the last full page, so the upper end is a fitting value for the bottom.
  gtk_adjustment_set_value(place, gtk_adjustment_get_upper(place));
  driver::settle();
  GtkWidget* last = nullptr;
  ui::findShown(scroller, [&](GtkWidget* each) {
    if (gtk_widget_get_name(each) == std::string("contact-menu")) last = each;
    // Saying no to each one keeps the search going, so the last match remains.
    return false;
  });
  driver::click(last);
  EXPECT_TRUE(reads("Edit"));
}

}  // namespace
}  // namespace app
