/*
 * Has the token checked before it offers anything, then shows either the form for a new password
 * or a notice with a button that leads to asking for another link. All of this happens in one
 * container, content_, which is emptied and refilled at each step: a spinner, the form or the
 * notice, and a confirmation after a successful reset.
 */
#include "ui/pages/auth/reset_password_page.h"

#include "data/repositories/auth_repository.h"
#include "providers/app_router.h"

using namespace ui;

namespace app {

ResetPasswordPage::ResetPasswordPage(std::string token) : token_(std::move(token)) {
  setRoot(authMessagePage(content_));
  spawn(open());
}

Task<void> ResetPasswordPage::open() {
  content_.add(spinner(36));
  // An empty token goes straight to the notice, without a request.
  if (!token_.empty() && co_await authRepositoryProvider()->isResetTokenValid(token_)) {
    showForm();
    co_return;
  }
  const auto askAgain = [] { appRouterProvider()->go("/forgot-password"); };
  content_.clear().add({
      authMessage("link_off", AuthTone::bad, "", texts.auth_resetPasswordInvalid),
      authPrimaryButton(texts.authSendResetLink, askAgain).id("ask-again").focus(),
  });
}

void ResetPasswordPage::showForm() {
  const TextFieldOptions password{
      .id = "password", .label = texts.profileNewPassword, .hint = texts.authPasswordCreateHint, .icon = "lock"};
  const TextFieldOptions confirmation{.id = "confirmation",
                                      .label = texts.profileConfirmPassword,
                                      .hint = texts.authConfirmPasswordHint,
                                      .icon = "lock"};
  content_.clear().add({
      authMessage("lock_reset", AuthTone::info, texts.auth_resetPasswordTitle, texts.auth_resetPasswordSubtitle),
      form_.passwordField(password, wrongNewPassword),
      form_.confirmationField(confirmation),
      error_,
      form_.submitButton(authPrimaryButton, texts.auth_resetPasswordTitle),
      form_.control(authBackToLoginLink()),
  });
  // Comes after the field has been added, as it can't take the focus outside a window.
  form_["password"].focus();
}

Task<void> ResetPasswordPage::reset() {
  if (!form_.validate()) co_return;
  const ResetPasswordRequest request{.token = token_, .newPassword = form_["password"].value()};
  // On failure the form stays, so that the user can try again with the same token.
  if (!co_await form_.send(error_, authRepositoryProvider()->resetPassword(request))) co_return;
  content_.clear().add({
      authMessage("check_circle", AuthTone::good, "", texts.auth_resetPasswordSuccess),
      authBackToLoginButton(),
  });
}

}  // namespace app
