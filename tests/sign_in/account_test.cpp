// Registration, recovery, invitations and single sign-on, as somebody meets them who has the mails.
#include "core/utils/email_validation.h"
#include "data/repositories/auth_repository.h"
#include "sign_in/client.h"
#include "support/in_window.h"
#include "ui/pages/auth/register_page.h"
#include "ui/widgets/auth/email_verification_dialog.h"

namespace app {
namespace {

// Every test here starts signed out on the login page and works through the pages by widget id.
// The server is shared by all tests, so each one makes accounts or invitations under a name or
// address of its own. Where an answer is needed that the server would not give by itself, it is
// ordered with "rest/fail" just before the click that asks for it.
class Accounts : public SignInTest {
 protected:
  // The client is already running here, as the base constructor starts it, but no test has clicked
  // yet, so the shorter second counts for each dialog that a test opens. It is global and is
  // therefore put back in the destructor.
  Accounts() { emailCodeSecond = std::chrono::milliseconds(1); }
  ~Accounts() override { emailCodeSecond = std::chrono::seconds(1); }

  // Has to begin on the login page and ends with the code dialog open. The organization stays
  // empty and the form is accepted all the same.
  void registerAs(const std::string& email) {
    click("register");
    fill("name", "Amara Ngozi Okafor");
    fill("organization", "");
    fill("email", email);
    fill("password", "practice makes");
    fill("confirmation", "practice makes");
    click("submit");
    ASSERT_TRUE(reads("Verify Email"));
  }
  void enterCode(const std::string& code) {
    fill("code", code);
    click("verify");
  }
};

// A wrong code and a right one that came too late get different messages, so the second attempt
// needs the real code from the mail.
TEST_F(Accounts, RegisterConfirmAndAreHome) {
  registerAs("amara@example.org");
  enterCode("1");
  EXPECT_TRUE(reads("Invalid OTP"));
  server().act("expire-codes");
  enterCode(mail("amara@example.org", "code"));
  EXPECT_TRUE(reads("This OTP has expired. Request a new one."));

  click("resend");  // too soon for the server
  EXPECT_TRUE(reads("Too many requests. Please wait and try again."));
  // The ordered answer is a success: status 200 stands in for the server, which would still refuse
  // so soon after the last mail.
  server().act("rest/fail", {{"call", "POST /auth/resend-verification"}, {"status", 200}});
  click("resend");
  EXPECT_TRUE(reads("A new OTP has been sent to your email."));
  EXPECT_EQ(valueOf("code"), "");
  server().act("rest/fail", {{"call", "POST /auth/verify-email"}, {"status", 200}});
  // The field keeps digits only and turns those of other scripts into ASCII: 123 stays, ৪৫৬
  // becomes 456, and the 7 is dropped because six digits are full. Since the answer is fixed, the
  // code need not be a real one.
  enterCode("Your code: 123৪৫৬, 7");
  EXPECT_EQ(valueOf("code"), "123456");
  EXPECT_TRUE(reads("Email Verified Successfully"));
}

// Right credentials of an unconfirmed account lead to the code dialog and not to an error, and
// confirming there also completes the sign-in.
TEST_F(Accounts, AnUnverifiedOneIsConfirmedOnTheWayIn) {
  signIn("uma");
  ASSERT_TRUE(reads("Verify Email"));
  EXPECT_FALSE(find("error"));
  enterCode(mail("uma@example.org", "code"));
  ASSERT_TRUE(reads("Email Verified Successfully"));
  click("verified");
  EXPECT_TRUE(reaches("/home"));
}

TEST_F(Accounts, ResetAForgottenPassword) {
  server().act("account", {{"username", "rita"}});
  click("forgot-password");
  fill("email", "rita@example.org");
  click("submit");
  ASSERT_TRUE(reads("We have sent password reset instructions to rita@example.org"));
  const std::string link = mail("rita@example.org", "link");
  openLink(link);
  fill("password", "a new one");
  // One letter short. Afterwards only the confirmation is filled again, so the password must have
  // outlived the refusal.
  fill("confirmation", "a new on");
  click("submit");
  EXPECT_TRUE(reads("Passwords do not match"));
  fill("confirmation", "a new one");
  click("submit");
  ASSERT_TRUE(reads("Your password has been reset. Sign in with your new password."));
  click("to-login");
  signIn("rita", "a new one");
  EXPECT_TRUE(reaches("/home"));
  // The link worked once and is now spent. It comes as a start argument this time, and its page
  // opens although rita's session is stored.
  restart({link});
  EXPECT_TRUE(reads("This reset link is invalid or has expired. Request a new one."));
}

TEST_F(Accounts, FormsCanBeLeftAlsoWhileTheyAreOnTheirWay) {
  server().act("account", {{"username", "lea"}});
  // Asks the repository directly, because only the mail matters here and not the page that
  // requests it.
  await(authRepositoryProvider()->forgotPassword("lea@example.org"));
  const std::string link = mail("lea@example.org", "link");
  openLink(link);
  click("to-login");
  ASSERT_TRUE(reaches("/login"));
  // Leaving the form has not used up the link, so the same one opens it again.
  restart({link});
  fill("password", "a new one");
  fill("confirmation", "a new one");
  // Taken before the click, since the request may arrive at any moment after it. The server's
  // total covers earlier tests too, so only an increase means something.
  const auto before = server().count("POST /auth/reset-password");
  // Holds the answers back for a second, so that the page is left while its call is still open.
  server().act("rest/silence", {{"seconds", 1}});
  click("submit");
  appRouterProvider()->go("/login");
  // Calls that wait are answered in any order.
  ASSERT_TRUE(waitFor([&] { return server().count("POST /auth/reset-password") > before; }));
  // Works only once the reset has arrived, because the new password does not exist before. The
  // wait above ensures that order.
  signIn("lea", "a new one");
  EXPECT_TRUE(reaches("/home"));
}

TEST_F(Accounts, ComeFromInvitations) {
  server().act("invite", {{"email", "ines@example.org"}});
  const std::string link = mail("ines@example.org", "link");
  // Fails the first look at the invitation only, so the retry gets the real answer.
  server().act("rest/fail", {{"call", "GET /auth/invitation-info"}, {"status", 503}});
  openLink(link);
  click("retry");  // trouble with the server says nothing about the invitation
  ASSERT_TRUE(reads("Invited as ines@example.org"));
  fill("username", "anna");
  fill("password", "practice");
  fill("confirmation", "practice");
  click("submit");
  EXPECT_TRUE(reads("This user name is taken."));
  // Only the user name is filled again: the refused form keeps both passwords. They are
  // "practice", which is also what signIn uses when it is given none.
  fill("username", "ines");
  click("submit");
  ASSERT_TRUE(reads("Account created! Please sign in."));
  click("to-login");
  signIn("ines");
  EXPECT_TRUE(reaches("/home"));
  restart({link});
  EXPECT_TRUE(reads("This invitation link is invalid or has expired."));
}

TEST_F(Accounts, AreNotMadeForThoseWhoDecline) {
  server().act("invite", {{"email", "noa@example.org"}});
  const std::string link = mail("noa@example.org", "declineLink");
  server().act("rest/fail", {{"call", "POST /auth/invitation-decline"}, {"status", 503}});
  openLink(link);
  click("decline");
  ASSERT_TRUE(sees("error"));  // trouble with the server says nothing about the invitation
  // The button is still there after the failure, and the second click reaches the server
  // undisturbed.
  click("decline");
  EXPECT_TRUE(reads("Invitation declined"));
  restart({link});
  // The page offers the button even for an invitation that is already declined; only the answer to
  // the click tells.
  click("decline");
  EXPECT_TRUE(reads("This invitation link is no longer valid."));
  click("to-login");
  EXPECT_TRUE(reaches("/login"));
}

TEST_F(Accounts, AnAnswerIsNotLeftByTheSecondHalfOfADoubleClick) {
  server().act("invite", {{"email", "dora@example.org"}});
  openLink(mail("dora@example.org", "declineLink"));
  ASSERT_TRUE(sees("decline"));
  // Both clicks get times from one clock, 100 ms apart, however long the answer in between really
  // takes. GTK judges a double click by these times and by the distance.
  const guint32 time = driver::nextPress();
  driver::click(find("decline"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time);
  ASSERT_TRUE(reads("Invitation declined"));
  // With the usual 5 pixels, clicks on the middles of two different buttons would never count as a
  // double click. The setting belongs to the whole process, so it is put back right after the
  // second click.
  g_object_set(gtk_settings_get_default(), "gtk-double-click-distance", 400, nullptr);  // the driver hits middles
  driver::click(find("to-login"), {GDK_BUTTON_PRESS, GDK_BUTTON_RELEASE}, time + 100);
  g_object_set(gtk_settings_get_default(), "gtk-double-click-distance", 5, nullptr);
  // Gives a wrong change of page the time to happen; without it the check could pass too early.
  driver::settle();
  EXPECT_TRUE(appRouterProvider()->location().starts_with("/decline-invite"));
}

TEST_F(Accounts, ARefusalComesIntoViewWhereTheFormIsHigherThanTheWindow) {
  server().act("invite", {{"email", "lina@example.org"}});
  // The setting counts in 1024ths of a dot per inch, so this is 288 instead of 96: text three
  // times as large, which makes the form higher than the 720 pixels of the window.
  g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 3 * 96 * 1024, nullptr);
  openLink(mail("lina@example.org", "link"));
  fill("username", "anna");
  fill("password", "practice");
  fill("confirmation", "practice");
  // Submits from the field, as Enter would, so the view is not first moved to the button.
  gtk_widget_activate(find("confirmation"));
  ASSERT_TRUE(reads("This user name is taken."));
  driver::settle();
  EXPECT_TRUE(waitFor([&] { return driver::isInWindow(find("error")); }));
  g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 96 * 1024, nullptr);
}

TEST_F(Accounts, OfAnInvitationCanBeLeftUndecided) {
  server().act("invite", {{"email", "ida@example.org"}});
  // One mail carries both links. Each page must first show its own button, so that what is left is
  // the invitation and not a page still loading.
  for (const auto& [link, button] : {std::pair("link", "submit"), std::pair("declineLink", "decline")}) {
    openLink(mail("ida@example.org", link));
    ASSERT_TRUE(sees(button));
    click("to-login");
    EXPECT_TRUE(reaches("/login")) << link;
  }
}

TEST_F(Accounts, OfAPortalReplaceWhoeverIsSignedInOnlyIfTheyWantIt) {
  const auto portalLink = [](const char* user) {
    return *server().act("portal-link", {{"user", user}}).get<std::string>("link");
  };
  signIn("anna");
  ASSERT_TRUE(reaches("/home"));
  // Waits, because the user changes some time after the click. Nobody being signed in counts as
  // not yet.
  const auto isUser = [&](const char* name) {
    return waitFor([&] {
      const UserModel* user = authNotifierProvider()->state().user();
      return user && user->username == name;
    });
  };
  // The question comes before the ticket is tried, so even a worthless one gets it.
  openLink("zunaro://sso?ticket=of-a-stranger");
  ASSERT_TRUE(reads("This will sign out Anna Berger. Continue only if you opened this link yourself."));
  click("sign-in");
  EXPECT_TRUE(reads("We couldn't sign you in. Please return to the portal and try again."));
  EXPECT_TRUE(isUser("anna"));
  // The name on the client could outlive a lost session; a call that needs the session shows that
  // the server still knows anna too.
  EXPECT_TRUE(await(authNotifierProvider()->refreshUserProfile()));

  // The link starts the program while the session of the last time is being restored.
  const std::string link = portalLink("ben");
  restart({link});
  click("stay");
  EXPECT_TRUE(reaches("/home"));
  EXPECT_TRUE(isUser("anna"));
  // Staying did not spend the ticket: the same link now signs in ben.
  restart({link});
  click("sign-in");
  ASSERT_TRUE(reaches("/home"));
  EXPECT_TRUE(isUser("ben"));
  // Here the way leads to a new password first, and not to the home page.
  openLink(portalLink("petra"));
  click("sign-in");
  EXPECT_TRUE(reaches("/profile/change-password"));

  await(authNotifierProvider()->logout());
  // Ben's ticket is spent by now. With nobody signed in there is no one to replace, so the failure
  // shows without a question before it.
  restart({link});  // once more
  EXPECT_TRUE(reads("We couldn't sign you in. Please return to the portal and try again."));
  click("to-login");
  EXPECT_TRUE(reaches("/login"));
}

// Outer spaces are dropped, and so are all those at the split: the doubled space before Okafor
// leaves none behind Ngozi. A single word is the first name, with an empty last name.
TEST(PersonName, SplitsAtTheLastSpace) {
  EXPECT_EQ(PersonName::split(" Amara "), (PersonName{"Amara", ""}));
  EXPECT_EQ(PersonName::split(" Amara Ngozi  Okafor "), (PersonName{"Amara Ngozi", "Okafor"}));
}

TEST(Email, HasAForm) {
  // Spaces around an address are accepted, as are plus signs and apostrophes before the @.
  for (const char* valid : {"a@b.co", " amara+work@mail.example.org ", "o'neil.x@a-b.example"}) {
    EXPECT_TRUE(isValidEmail(valid)) << valid;
  }
  // Each one breaks a rule of its own, such as a last part of fewer than two letters or with a
  // digit, a dot at an edge or doubled, a hyphen at the edge of a domain part, or a second @. The
  // line break shows that the whole text has to match and not just its first line.
  for (const char* invalid : {"", "amara", "a@b", "a@b.c", "a@b.c1", ".a@b.co", "a.@b.co", "a..b@c.co", "a@-b.co",
                              "a@b-.co", "a@b_c.co", "é@b.co", "a@b@c.co", "a@b.co\nx"}) {
    EXPECT_FALSE(isValidEmail(invalid)) << invalid;
  }
  // The limit is 254 characters in all. The tail has 1 + 240 + 8 = 249, so five letters before the
  // @ just fit and a sixth is too many.
  const std::string tail = "@" + std::string(240, 'b') + ".example";
  EXPECT_TRUE(isValidEmail(std::string(254 - tail.size(), 'a') + tail));
  EXPECT_FALSE(isValidEmail(std::string(255 - tail.size(), 'a') + tail));
}

}  // namespace
}  // namespace app
