/*
 * Drives the host management page as an administrator who invites, searches and blocks. The
 * fixture gives olga her role before she signs in and waits for a listed address, so each test
 * starts with a loaded list. What an invited person does goes straight to the server through an
 * HttpClient, and a new search then brings the outcome to the page.
 */
#include "first_meeting/client.h"

namespace app {
namespace {

class HostsTest : public ClientTest {
 protected:
  void SetUp() override {
    ClientTest::SetUp();
    server->act("account", {{"username", "olga"}, {"firstName", "Olga"}, {"role", "ADMIN"}});
    signIn("olga");
    openAt("/host-management");
    ASSERT_TRUE(reads("anna@example.org"));
  }
  void type(const char* field, const char* text) { gtk_entry_set_text(GTK_ENTRY(find(field)), text); }
};

TEST_F(HostsTest, InvitesSomebodyWhoThenDeclines) {
  click("invite-host");
  ASSERT_TRUE(waitFor([&] { return find("field-host-email"); }));
  // Nothing is filled in yet: the form has to name the mistake and stay open for the lines below.
  click("save-host");
  EXPECT_TRUE(reads("Enter a valid email address"));
  type("field-host-name", "Kim Lee");
  type("field-host-email", "kim@example.com");
  click("save-host");
  EXPECT_TRUE(reads("Invitation sent to kim@example.com"));
  ASSERT_TRUE(waitFor([&] { return !find("save-host"); }));
  EXPECT_TRUE(reads("Pending"));

  const Value mails = server->look("mails", {{"to", "kim@example.com"}});
  const std::string link = *mails.get<ValueList>("mails")->at(0).get<std::string>("declineLink");
  HttpClient http({.baseUrl = server->api(), .log = false});
  // The 6 is the length of "token=". Everything after it is taken, so the token has to be the last
  // part of the link.
  const std::string token = link.substr(link.find("token=") + 6);
  ASSERT_TRUE(await(http.send({.method = "POST", .path = "/auth/invitation-decline", .query = {{"token", token}}})));
  click("search");
  EXPECT_TRUE(reads("Rejected"));
}

TEST_F(HostsTest, InvitesWithEnterSomebodyWhoThenAccepts) {
  click("invite-host");
  ASSERT_TRUE(waitFor([&] { return find("field-host-email"); }));
  type("field-host-name", "Kim Lee");
  type("field-host-email", "kim@example.com");
  // Enter in both fields asks for the invitation twice, and the single mail below shows that it
  // went out once.
  gtk_widget_activate(find("field-host-email"));
  gtk_widget_activate(find("field-host-name"));
  ASSERT_TRUE(reads("Invitation sent to kim@example.com"));
  ASSERT_TRUE(waitFor([&] { return !find("save-host"); }));

  const ValueList mails = *server->look("mails", {{"to", "kim@example.com"}}).get<ValueList>("mails");
  ASSERT_EQ(mails.size(), 1u);
  const std::string link = *mails[0].get<std::string>("declineLink");
  HttpClient http({.baseUrl = server->api(), .log = false});
  const ValueMap account{
      {"token", link.substr(link.find("token=") + 6)}, {"username", "kim"}, {"password", "practice"}};
  ASSERT_TRUE(await(http.send({.method = "POST", .path = "/auth/accept-invite", .body = account})));
  click("search");
  EXPECT_TRUE(reads("Accepted"));
  EXPECT_FALSE(find("resend"));
}

TEST_F(HostsTest, OffersNobodyToLockThemselvesOut) {
  type("field-host-search", "olga@");
  click("search");
  // Once anna is gone the search has taken effect; any earlier, the checks below would look at the
  // whole list.
  ASSERT_TRUE(waitFor([&] { return !isShown("anna@example.org"); }));
  EXPECT_FALSE(find("delete-host"));
  click("edit-host");
  ASSERT_TRUE(waitFor([&] { return find("field-host-name"); }));
  EXPECT_FALSE(find("host-active"));
}

TEST_F(HostsTest, BlocksAnAccount) {
  type("field-host-search", "ben@");
  click("search");
  ASSERT_TRUE(waitFor([&] { return !isShown("anna@example.org"); }));
  click("edit-host");
  click("host-active");
  click("save-host");
  EXPECT_TRUE(reads("Saved changes to ben@example.org"));
  EXPECT_TRUE(reads("Blocked"));
  // The list is still narrowed to ben, so anna comes back through the cleared filter.
  click("clear-filters");
  EXPECT_TRUE(reads("anna@example.org"));
}

}  // namespace
}  // namespace app
