#include "ui/pages/sso/sso_landing_page.h"

#include "providers/app_router.h"

using namespace ui;

namespace app {

SsoLandingPage::SsoLandingPage(std::string ticket) {
  setRoot(authMessagePage(content_));
  ticket.empty() ? showFailure(texts.ssoInvalidLink) : spawn(signIn(std::move(ticket)));
}

Task<void> SsoLandingPage::signIn(std::string ticket) {
  content_.add({spinner(36), paragraph(texts.ssoSigningIn, "secondary").centered()});
  const auto auth = authNotifierProvider();
  co_await auth->loginWithSsoTicket(std::move(ticket));
  auth->state().user() ? appRouterProvider()->go("/home") : showFailure(texts.ssoFailedMessage);
}

void SsoLandingPage::showFailure(const std::string& message) {
  const auto goToLogin = [] { appRouterProvider()->go("/login"); };
  content_.clear().add({
      authMessage("lock", AuthTone::bad, texts.ssoFailedTitle, message),
      authFlatPrimaryButton(texts.ssoGoToLogin, goToLogin).id("to-login").focus(),
  });
}

}  // namespace app
