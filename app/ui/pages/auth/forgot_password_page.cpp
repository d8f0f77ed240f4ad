/*
 * Asks for an email address, passes it on and then swaps the whole page for a notice that names
 * the address. Both states are drawn by show(), which empties the root and builds a new shell in
 * it, so the root has to be set before the first call.
 */
#include "ui/pages/auth/forgot_password_page.h"

#include "core/utils/email_validation.h"
#include "core/utils/text.h"
#include "data/repositories/auth_repository.h"
#include "providers/app_router.h"

using namespace ui;

namespace app {

namespace {

void back() { appRouterProvider()->popOrGo("/login"); }

std::string wrongEmail(const std::string& value) {
  if (value.empty()) return texts.authEmailRequired;
  return isValidEmail(value) ? "" : texts.authEmailInvalid;
}

}  // namespace

ForgotPasswordPage::ForgotPasswordPage() {
  form_.putIconsAtCaptions();
  const El cancel = form_.control(authOutlineButton(texts.commonCancel, back)).id("cancel");
  setRoot(column(0));
  show(texts.authForgotPasswordTitle, texts.authForgotPasswordSubtitle,
       {
           form_.field({.id = "email", .label = texts.authEmail, .hint = texts.authEmailHint, .icon = "mail"},
                       wrongEmail),
           error_,
           authButtons(cancel, form_.submitButton(authPrimaryButton, texts.authSendResetLink), 46),
       });
  form_["email"].focus();
}

void ForgotPasswordPage::show(const std::string& title, const std::string& message, const std::vector<El>& parts) {
  const El content = column(20, {paragraph(message, "secondary").centered()}).add(parts);
  root().clear().add(authPageShell({.child = content, .title = title}).expand(true, true));
}

Task<void> ForgotPasswordPage::send() {
  if (!form_.validate()) co_return;
  // A copy from before the wait, because the notice needs it after the request. The request gets
  // the address trimmed, the notice shows it as typed.
  const std::string email = form_["email"].value();
  // A failed request ends here and leaves the form up for another try.
  if (!co_await form_.send(error_, authRepositoryProvider()->forgotPassword(trimmed(email)))) co_return;
  show(texts.authCheckYourEmail, texts.authResetInstructionsSent(email), {authBackToLoginButton()});
}

}  // namespace app
