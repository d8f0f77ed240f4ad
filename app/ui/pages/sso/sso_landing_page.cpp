/*
 * Signs in with the ticket of a link and shows each step in the same column, content_. An empty
 * ticket fails at once; otherwise open() looks who is signed in and either goes straight on to
 * signIn() or puts a question first, whose button calls it. Success leads to "/home", failure to a
 * message with a button to "/login".
 */
#include "ui/pages/sso/sso_landing_page.h"

#include "providers/app_router.h"

using namespace ui;

namespace app {

SsoLandingPage::SsoLandingPage(std::string ticket) : ticket_(std::move(ticket)) {
  setRoot(authMessagePage(content_));
  ticket_.empty() ? showFailure(texts.ssoInvalidLink) : spawn(open());
}

/// Asks first, because any web page and any message may hold such a link.
Task<void> SsoLandingPage::open() {
  content_.add(spinner(36));
  const auto user = co_await auth_->currentUser();
  user ? showQuestion(user->fullName()) : co_await signIn();
}

void SsoLandingPage::showQuestion(const std::string& name) {
  const auto stay = [] { appRouterProvider()->go("/home"); };
  content_.clear().add({
      authMessage("person", AuthTone::info, texts.ssoReplaceTitle, texts.ssoReplaceMessage(name)),
      halves(12, authOutlineButton(texts.commonCancel, stay).id("stay").focus(),
             authFlatPrimaryButton(texts.authSignIn, [this] { return signIn(); }).id("sign-in")),
  });
}

Task<void> SsoLandingPage::signIn() {
  // Clearing takes the question's buttons away, so the ticket can't be sent again by a second
  // press.
  content_.clear().add({spinner(36), paragraph(texts.ssoSigningIn, "secondary").centered()});
  const auto signedIn = co_await auth_->loginWithSsoTicket(ticket_);
  signedIn ? appRouterProvider()->go("/home") : showFailure(texts.ssoFailedMessage);
}

void SsoLandingPage::showFailure(const std::string& message) {
  const auto goToLogin = [] { appRouterProvider()->go("/login"); };
  content_.clear().add({
      authMessage("lock", AuthTone::bad, texts.ssoFailedTitle, message),
      authFlatPrimaryButton(texts.ssoGoToLogin, goToLogin).id("to-login").focus(),
  });
}

}  // namespace app
