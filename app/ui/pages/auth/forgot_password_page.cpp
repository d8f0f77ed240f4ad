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

El heading(const std::string& title, const std::string& message) {
  return column(8, {paragraph(title, "headline").centered(), paragraph(message, "secondary").centered()});
}

}  // namespace

ForgotPasswordPage::ForgotPasswordPage() {
  const El cancel = form_.control(authOutlineButton(texts.commonCancel, back)).id("cancel");
  content_.add({
      heading(texts.authForgotPasswordTitle, texts.authForgotPasswordSubtitle),
      form_.field({.id = "email", .label = texts.authEmail, .hint = texts.authEmailHint}, wrongEmail),
      error_,
      halves(12, cancel, form_.submitButton(authPrimaryButton, texts.authSendResetLink)),
  });
  setRoot(authPageShell({.child = content_}));
  form_["email"].focus();
}

Task<void> ForgotPasswordPage::send() {
  if (!form_.validate()) co_return;
  const std::string email = form_["email"].value();
  if (!co_await form_.send(error_, authRepositoryProvider()->forgotPassword(trimmed(email)))) co_return;
  content_.clear().add({
      heading(texts.authCheckYourEmail, texts.authResetInstructionsSent(email)),
      authPrimaryButton(texts.authBackToLogin, back).id("back").focus(),
  });
}

}  // namespace app
