/*
 * Checks the entries, registers the user and then tries to end with that user signed in.
 * createAccount() takes these steps in order and stops if registration gives no result. If the
 * address needs confirming, a dialog comes first and a login follows; when nobody is signed in
 * after that, a toast and the login page end the flow. Meanwhile refresh() keeps the controls in
 * line with the authentication state, the provider buttons and the layout.
 */
#include "ui/pages/auth/register_page.h"

#include "core/utils/email_validation.h"
#include "core/utils/text.h"
#include "providers/app_router.h"
#include "ui/widgets/auth/email_verification_dialog.h"

using namespace ui;

namespace app {

namespace {

// Counts characters, not bytes, so that the limits are the same in every script: "é" as one code
// point counts 1, though it takes two bytes.
glong lengthOf(const std::string& text) { return g_utf8_strlen(text.c_str(), -1); }

std::string wrongName(const std::string& value) {
  if (trimmed(value).empty()) return texts.authNameRequired;
  const auto name = PersonName::split(value);
  // The limit holds for each part, not for the whole: two names of 90 characters with a space
  // between them pass, although that makes 181.
  return std::max(lengthOf(name.first), lengthOf(name.last)) > 100 ? texts.authNameTooLong : "";
}
std::string wrongOrganization(const std::string& value) {
  return lengthOf(trimmed(value)) > 255 ? texts.authOrganizationNameTooLong : "";
}
std::string wrongEmail(const std::string& value) {
  if (trimmed(value).empty()) return texts.authEmailRequired;
  if (!isValidEmail(value)) return texts.authEmailInvalid;
  return lengthOf(trimmed(value)) > 100 ? texts.authEmailTooLong : "";
}

std::string wrongPassword(const std::string& value) {
  // Only the narrow layout has its own message for an empty password. In the wide one, an empty
  // value goes on to wrongNewPassword(), as does anything up to 128 characters.
  if (value.empty() && !isWideLayout()) return texts.authPasswordRequired;
  return lengthOf(value) > 128 ? texts.authPasswordTooLong : wrongNewPassword(value);
}

}  // namespace

PersonName PersonName::split(const std::string& fullName) {
  // Trimming has to come first, or a space at the end would be taken for the separator and leave
  // the last name empty.
  const std::string name = trimmed(fullName);
  const auto space = name.rfind(' ');
  if (space == name.npos) return {name, ""};
  // The second part still begins with the separator, which the trimming removes: "Anna Maria Berg"
  // gives "Anna Maria" and "Berg".
  return {trimmed(name.substr(0, space)), trimmed(name.substr(space))};
}

RegisterPage::RegisterPage() {
  form_.putIconsAtCaptions();
  const auto options = [](const char* id, const char* icon, const std::string& hint) {
    return TextFieldOptions{
        .id = id, .label = hint, .hint = hint, .icon = icon, .caption = TextFieldOptions::Caption::none};
  };
  const El fields = column(12);
  fields.add({
      form_.field(options("name", "person", texts.authFullNameLabel), wrongName),
      form_.field(options("organization", "domain", texts.authCompanyName), wrongOrganization),
      form_.field(options("email", "mail", texts.authEmail), wrongEmail),
      form_.passwordField(options("password", "lock", texts.authPasswordLabel), wrongPassword),
      form_.confirmationField(options("confirmation", "lock", texts.authConfirmPassword)),
  });
  const auto goToLogin = [] { appRouterProvider()->popOrGo("/login"); };
  const auto goToJoin = [] { appRouterProvider()->push("/guest-join"); };
  const El cancel = form_.control(authOutlineButton(texts.commonCancel, goToLogin)).id("cancel");
  const auto otherWays = [&](bool forWide) {
    return authAltActionFooter(forWide, texts.authAlreadyHaveAccount,
                               form_.control(authLinkButton(texts.authSignIn, goToLogin)).id("login"),
                               form_.control(authLinkButton(texts.landingJoinAMeeting, goToJoin)).id("join"));
  };
  const El form = column(18);
  form.add({
      fields,
      error_,
      authButtons(cancel, form_.submitButton(authFlatPrimaryButton, texts.authCreateAccount)),
      otherWays(true),
      providers_->root(),
  });
  setRoot(authPageShell(
      {.child = form, .title = texts.authCreateAccount, .footer = {otherWays(false), authVersionLine()}}));
  followLayout(root(), [this](bool wide) {
    form_["name"].setHint(wide ? texts.authFullNameLabel : texts.authFullNameHint);
    // Needed here too, since the rule for the eye buttons depends on the layout.
    refresh();
  });
  form_["name"].focus();
  auth_->clearError();
  watch(root(), auth_, [this](const AuthState&) { refresh(); });
}

void RegisterPage::refresh() {
  const bool loading = auth_->state().isLoading(), busy = loading || providers_->busy();
  showAuthError(error_, auth_->state().error());
  form_.lock(busy, busy);
  // In a wide layout the eye buttons stay enabled even while the form is locked. This comes after
  // lock() so that it has the last word on them.
  for (const char* id : {"password", "confirmation"}) form_[id].eye().enabled(!busy || isWideLayout());
  providers_->setEnabled(!loading);
}

Task<void> RegisterPage::createAccount() {
  if (!form_.validate()) co_return;
  const auto name = PersonName::split(form_["name"].value());
  // Filled before the first wait. The login after the verification uses these values, whatever the
  // fields hold by then.
  const RegisterRequest request{.email = trimmed(form_["email"].value()),
                                .password = form_["password"].value(),
                                .confirmPassword = form_["confirmation"].value(),
                                .firstName = name.first,
                                .lastName = name.last,
                                .organizationName = trimmed(form_["organization"].value())};
  const auto created = co_await auth_->registerUser(request);
  if (!created) co_return;
  const std::string address = created->addressToVerify;
  if (!address.empty() && co_await showEmailVerificationDialog(root(), address)) {
    co_await auth_->login(request.email, request.password);
    // Whether the login worked is read from the state. If it didn't, the account exists all the
    // same, so the user is sent on to the login page.
    if (auth_->state().user()) co_return;  // the router takes the user on
  }
  showAppToast(root(), created->message);
  appRouterProvider()->go("/login");
}

}  // namespace app
