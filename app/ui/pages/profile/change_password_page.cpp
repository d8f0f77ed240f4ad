/*
 * Builds one form that either changes an existing password or sets a first one, shown as a dialog
 * or as a full page. The constructor picks the fields from the account's state, and save() must
 * branch on the same two questions, hasPassword_ and isDialog(), because it reads fields by id and
 * some of them exist in certain cases only. On the full page a watch on the sign-in state decides
 * whether the user sees a way back or a way to sign out.
 */
#include "ui/pages/profile/change_password_page.h"

#include "core/utils/text.h"

using namespace ui;

namespace app {

namespace {

bool mustSetPassword(const AuthState& auth) { return guardStateOf(auth).mustSetPassword; }

// An empty result means the value is fine. The length is counted in characters, not bytes: "äö"
// takes four bytes in UTF-8 but counts as 2, so it is too short.
std::string wrongUsername(const std::string& value) {
  const std::string name = trimmed(value);
  if (name.empty()) return texts.authUsernameRequired;
  return g_utf8_strlen(name.c_str(), -1) < 3 ? texts.authUsernameTooShort : "";
}

std::string wrongCurrentPassword(const std::string& value) {
  return value.empty() ? texts.profileCurrentPasswordRequired : "";
}

std::string wrongPassword(const std::string& value) {
  return value.empty() ? texts.authPasswordRequired : wrongNewPassword(value);
}

}  // namespace

ChangePasswordPage::ChangePasswordPage(Close closeDialog)
    : AccountForm(std::move(closeDialog)),
      hasPassword_(!auth_->state().user() || auth_->state().user()->passwordLoginEnabled) {
  const auto password = [this](const char* id, const char* label) {
    const auto caption = isDialog() ? TextFieldOptions::Caption::none : TextFieldOptions::Caption::above;
    return TextFieldOptions{
        .id = id, .label = label, .hint = isDialog() ? label : "", .icon = "lock", .caption = caption};
  };
  const El fields = column(16);
  if (hasPassword_) {
    fields.add(form_.passwordField(password("current", texts.profileCurrentPassword), wrongCurrentPassword));
  } else if (!isDialog()) {
    // A dialog gets no such field, so save() sends the name the account already has.
    fields.add(usernameField());
  }
  fields.add(form_.passwordField(password("password", texts.profileNewPassword), wrongPassword));
  fields.add(form_.confirmationField(password("confirmation", texts.profileConfirmPassword),
                                     texts.profileConfirmPasswordRequired));

  form_[hasPassword_ ? "current" : isDialog() ? "password" : "username"].focus();

  const char* title = hasPassword_ ? texts.profileChangePassword : texts.profileSetPassword;
  if (isDialog()) {
    show(title, fields, title);
    return;
  }
  const El back = settingsBackButton();
  const El logout = form_.control(button(texts.profileLogout, "quiet", [this] { return auth_->logout(); }));
  const El reason = settingsNote("info", "", texts.profileSetPasswordRequired, false);
  show(title, column(16, {reason, fields}), title, back, logout.id("logout"));
  watch(root(), auth_, mustSetPassword, [=](bool must) {
    back.visible(!must);
    logout.visible(must);
    reason.visible(must);
  });
}

El ChangePasswordPage::usernameField() {
  // Not checked for null: the field is built only if hasPassword_ is false, which takes a user.
  const UserModel* user = auth_->state().user();
  return form_.field({.id = "username",
                      .label = texts.authUsername,
                      .hint = texts.authUsernameHint,
                      .value = user->username,
                      .icon = "person"},
                     wrongUsername);
}

Task<void> ChangePasswordPage::save() {
  if (!form_.validate()) co_return;
  ChangePasswordRequest request{.newPassword = form_["password"].value()};
  if (hasPassword_) {
    request.currentPassword = form_["current"].value();
  } else {
    request.username = isDialog() ? auth_->state().user()->username : trimmed(form_["username"].value());
  }
  if (!co_await send(auth_->changePassword(std::move(request)))) co_return;
  // hasPassword_ still tells how the page was opened, so the message fits what was done even
  // though the account has a password by now.
  finish(hasPassword_ ? texts.profilePasswordChangedSuccess : texts.profilePasswordSetSuccess);
}

}  // namespace app
