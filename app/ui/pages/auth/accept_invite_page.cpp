/*
 * Lets somebody with an invitation token create an account. One content area stays in place while
 * its contents change: a spinner during the check, then a form, a notice that the invitation is
 * invalid, or an error with a retry; after a successful submission, a confirmation. The token is
 * kept throughout, as both the check and the final request need it.
 */
#include "ui/pages/auth/accept_invite_page.h"

#include "core/network/api_client.h"
#include "core/utils/text.h"
#include "services/api_error_text.h"

using namespace ui;

namespace app {

// An empty result means the name is fine. Characters are counted, not bytes, and without outer
// spaces: " ab " has 2 and is too short.
static std::string wrongUsername(const std::string& value) {
  const glong length = g_utf8_strlen(trimmed(value).c_str(), -1);
  if (length == 0) return texts.authUsernameRequired;
  return length < 3 ? texts.authUsernameTooShort : "";
}

AcceptInvitePage::AcceptInvitePage(std::string token) : token_(std::move(token)) {
  setRoot(authMessagePage(content_));
  // Without a token there is nothing to ask the server.
  token_.empty() ? showInvalid() : spawn(open());
}

Task<void> AcceptInvitePage::open() {
  // Also clears the error view when a retry comes through here.
  content_.clear().add(spinner(36));
  const auto reply = co_await apiClientProvider()->get("/auth/invitation-info", {.query = {{"token", token_}}});
  // If the server hasn't answered, the invitation may well be good.
  if (!reply && (reply.error().status == 0 || reply.error().status >= 500)) {
    content_.clear().add(errorStateView({.title = texts.acceptInviteTitle,
                                         .message = apiErrorText(reply.error()),
                                         .retryLabel = texts.commonRetry,
                                         .onRetry = [this] { return open(); }}));
    content_.add(authBackToLoginLink());
    co_return;
  }
  // A refusal below status 500, a missing "valid" and a false one all end as invalid. A missing
  // email merely hides the line that shows it.
  const bool* valid = reply ? reply->get<bool>("valid") : nullptr;
  const auto* email = reply ? reply->get<std::string>("email") : nullptr;
  valid && *valid ? showForm(email ? *email : "") : showInvalid();
}

void AcceptInvitePage::showInvalid() {
  content_.clear().add({
      authMessage("link_off", AuthTone::bad, "", texts.acceptInviteInvalid),
      authBackToLoginButton(),
  });
}

void AcceptInvitePage::showForm(const std::string& email) {
  const TextFieldOptions username{
      .id = "username", .label = texts.authUsername, .hint = texts.authUsernameHint, .icon = "person"};
  const TextFieldOptions password{
      .id = "password", .label = texts.authPasswordLabel, .hint = texts.authPasswordCreateHint, .icon = "lock"};
  const TextFieldOptions confirmation{
      .id = "confirmation", .label = texts.authConfirmPassword, .hint = texts.authConfirmPasswordHint, .icon = "lock"};
  content_.clear().add({
      authMessage("mark_email_read", AuthTone::info, texts.acceptInviteTitle, texts.acceptInviteSubtitle),
      paragraph(texts.acceptInviteInvitedAs(email), "secondary strong")
          .centered()
          .id("invited")
          .visible(!email.empty()),
      form_.field(username, wrongUsername),
      form_.passwordField(password, wrongNewPassword),
      form_.confirmationField(confirmation),
      error_,
      form_.submitButton(authPrimaryButton, texts.acceptInviteCreate),
      form_.control(authBackToLoginLink()),
  });
  form_["username"].focus();
}

Task<void> AcceptInvitePage::accept() {
  if (!form_.validate()) co_return;
  // The name is trimmed as it was for validation; the password is sent exactly as typed.
  const ValueMap request{
      {"token", token_}, {"username", trimmed(form_["username"].value())}, {"password", form_["password"].value()}};
  // On failure the form stays, so that nothing has to be typed again.
  if (!co_await form_.send(error_, apiClientProvider()->post("/auth/accept-invite", request))) co_return;
  content_.clear().add({
      authMessage("check_circle", AuthTone::good, "", texts.acceptInviteSuccess),
      authBackToLoginButton(),
  });
}

}  // namespace app
