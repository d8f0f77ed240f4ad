/*
 * Builds the screens for signing in, registering, invitations and single sign-on. Where a page
 * depends on the server or on who is signed in, the builder first puts sample answers into
 * sampleServer() and a state into the auth provider, and only then makes the page. An entry's
 * third part runs once the window is there and takes the page further: to an error, an empty form
 * that is sent, a dialog.
 */
#include "look/sign_in.h"

#include "look/sample_server.h"
#include "support/driver.h"
#include "ui/pages/auth/accept_invite_page.h"
#include "ui/pages/auth/decline_invite_page.h"
#include "ui/pages/auth/forgot_password_page.h"
#include "ui/pages/auth/landing_page.h"
#include "ui/pages/auth/login_page.h"
#include "ui/pages/auth/register_page.h"
#include "ui/pages/auth/reset_password_page.h"
#include "ui/pages/splash/splash_page.h"
#include "ui/pages/sso/sso_landing_page.h"
#include "ui/widgets/auth/email_verification_dialog.h"
#include "ui/widgets/auth/session_revoked_gate.h"

using namespace app;
using ui::make;

namespace {

// Sets the state anew for each page, so a Loading or Error that an earlier screen has set doesn't
// carry over into this one.
template <class Page>
ui::El signedOut() {
  sampleServer().answers["/public/config"] = R"({"googleAuthEnabled":true})";
  authNotifierProvider()->set({AuthState::Unauthenticated{}});
  return make<Page>();
}

// Page has to be one that is made from a string. Both answers are set whichever page it is, so one
// template serves the password and the invitation links.
template <class Page>
ui::El fromLink() {
  sampleServer().answers["/auth/reset-password/validate"] = R"({"valid":true})";
  sampleServer().answers["/auth/invitation-info"] = R"({"valid":true,"email":"amara@example.com"})";
  return make<Page>("sample");
}

void fail(GtkWidget*) { authNotifierProvider()->set({AuthState::Error{"The user name or the password is wrong."}}); }
// The fields stay untouched, so the form is sent empty. The button is waited for because it may
// not be there yet when the window is.
void submit(GtkWidget* window) {
  waitFor([=] { return driver::find(window, "submit"); });
  driver::click(driver::find(window, "submit"));
}

// The gate has to outlive this function, so it is deleted only when the window goes. It is made
// before the provider turns true and so is there for the change.
void endSession(GtkWidget* window) {
  auto* gate = new SessionRevokedGate(ui::Layers::of(window).root());
  ui::on(window, "destroy", [gate] { delete gate; });
  sessionRevokedProvider()->set(true);
}

}  // namespace

// An entry without a third part keeps `then` null, and calling an empty std::function throws, so
// test it first.
std::vector<Screen> signInScreens() {
  return {
      {"login", signedOut<LoginPage>},
      {"login-busy", signedOut<LoginPage>, [](GtkWidget*) { authNotifierProvider()->set({AuthState::Loading{}}); }},
      {"login-error", signedOut<LoginPage>, fail},
      {"login-empty", signedOut<LoginPage>, submit},
      {"register", signedOut<RegisterPage>},
      {"register-error", signedOut<RegisterPage>, fail},
      {"register-empty", signedOut<RegisterPage>, submit},
      {"verify-email", signedOut<LoginPage>,
       [](GtkWidget* window) { std::ignore = start(showEmailVerificationDialog(window, "")); }},
      {"forgot-password", signedOut<ForgotPasswordPage>},
      {"reset-password", fromLink<ResetPasswordPage>},
      {"reset-password-empty", fromLink<ResetPasswordPage>, submit},
      {"reset-password-invalid", [] { return make<ResetPasswordPage>(""); }},
      {"accept-invite", fromLink<AcceptInvitePage>},
      {"decline-invite", fromLink<DeclineInvitePage>},
      {"sso-failed", [] { return make<SsoLandingPage>(""); }},
      {"sso-question",
       [] {
         authNotifierProvider()->set({AuthState::Authenticated{{.firstName = "Amara", .lastName = "Okafor"}}});
         return make<SsoLandingPage>("sample");
       }},
      {"session-ended", make<SplashPage>, endSession},
      {"landing", landingPage},
  };
}
