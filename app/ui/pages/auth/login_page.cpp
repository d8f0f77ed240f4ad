/*
 * Keeps the sign-in form in step with the authentication state and with the provider buttons, both
 * of which call refresh() to show errors and lock the controls. signIn() leaves success and
 * ordinary failure to that state; only an address that still needs verifying comes back as a
 * result and opens a dialog. On its own track, fillIn() puts in a saved name and, later, the
 * password.
 */
#include "ui/pages/auth/login_page.h"

#include "core/utils/text.h"
#include "providers/app_router.h"
#include "services/storage_service.h"
#include "ui/widgets/auth/email_verification_dialog.h"

using namespace ui;

namespace app {

namespace {

std::string wrongName(const std::string& value) {
  return trimmed(value).empty() ? texts.authUsernameOrEmailRequired : "";
}
std::string wrongPassword(const std::string& value) { return value.empty() ? texts.authPasswordRequired : ""; }

}  // namespace

LoginPage::LoginPage() {
  form_.putIconsAtCaptions();
  const auto link = [this](const std::string& label, const char* location) {
    const auto open = [location] { appRouterProvider()->push(location); };
    // The id is the location without its slash, so "/register" gives "register".
    return form_.control(authLinkButton(label, open)).id(location + 1);
  };
  // Makes new links on each call, because a widget can have only one parent: one set goes into the
  // form, the other into the footer of the shell.
  const auto otherWays = [&](bool forWide) {
    return authAltActionFooter(forWide, texts.authNoAccount, link(texts.authSignUp, "/register"),
                               link(texts.landingJoinAMeeting, "/guest-join"));
  };
  const El form = column(18);
  form.add({
      form_.field({.id = "name", .label = texts.authEmail, .hint = texts.authEnterEmailOrUsername, .icon = "mail"},
                  wrongName),
      form_.passwordField(
          {.id = "password", .label = texts.authPasswordLabel, .hint = texts.authEnterPassword, .icon = "lock"},
          wrongPassword),
      ends(16, remember_, link(texts.authForgotPasswordLink, "/forgot-password")),
      error_,
      form_.submitButton(authPrimaryButton, texts.authSignIn),
      providers_->root(),
      otherWays(true),
  });
  setRoot(authPageShell({.child = form,
                         .title = texts.authSignIn,
                         .titleWhenWide = false,
                         .footer = {otherWays(false), authVersionLine()}}));
  on(root(), "map", [this] {  // also when the user comes back from a page that was opened here
    form_["name"].focus();
    auth_->clearError();
  });
  watch(root(), auth_, [this](const AuthState&) { refresh(); });
  spawn(fillIn());
}

void LoginPage::refresh() {
  const bool loading = auth_->state().isLoading();
  showAuthError(error_, auth_->state().error());
  // Work of the provider buttons locks the form as well, but the second argument follows the
  // authentication state alone. The buttons themselves are disabled only by that state, not by
  // their own work.
  form_.lock(loading || providers_->busy(), loading);
  providers_->setEnabled(!loading);
}

/// Fills in only what is still empty, because the desktop may take its time to unlock the password.
Task<void> LoginPage::fillIn() {
  const auto storage = storageServiceProvider();
  const std::string name = storage->getSavedLoginUsername().value_or("");
  if (name.empty()) co_return;
  form_["name"].setValue(name);
  gtk_toggle_button_set_active(remember_.as<GtkToggleButton>(), TRUE);
  const auto password = co_await storage->getSavedLoginPassword();
  // If the name was changed during the wait, the saved password would belong to another account. A
  // password that has been typed meanwhile is kept too.
  if (form_["name"].value() != name || !form_["password"].value().empty()) co_return;
  form_["password"].fillIn(password.value_or(""));
}

Task<void> LoginPage::signIn() {
  if (!form_.validate()) co_return;
  const std::string name = trimmed(form_["name"].value()), password = form_["password"].value();
  const bool remember = gtk_toggle_button_get_active(remember_.as<GtkToggleButton>());
  const std::string unverified = co_await auth_->login(name, password, remember);
  if (unverified.empty()) co_return;  // the router takes the user on, or the state says why not
  // Once the address is verified, the whole sign-in runs again and reads the fields anew.
  if (co_await showEmailVerificationDialog(root(), unverified)) co_await signIn();
}

}  // namespace app
