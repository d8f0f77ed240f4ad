/*
 * Puts a question on the page with a button to decline and a way back to the login, then replaces
 * it with the outcome once the request has settled the matter. A reply that settles nothing leaves
 * the question in place, with an error and a working button, so that the user can try again.
 */
#include "ui/pages/auth/decline_invite_page.h"

#include "core/network/api_client.h"
#include "services/api_error_text.h"

using namespace ui;

namespace app {

DeclineInvitePage::DeclineInvitePage(std::string token)
    : token_(std::move(token)),
      button_(button(texts.hosts_declineAction, "filled danger", [this] { return decline(); })) {
  content_.add({
      paragraph(texts.hosts_declineTitle, "headline"),
      paragraph(texts.hosts_declineBody, "secondary"),
      error_,
      ends(16, authBackToLoginLink(), button_.id("decline")),
  });
  setRoot(authMessagePage(content_));
}

Task<void> DeclineInvitePage::decline() {
  bool declined = false;
  // An empty token sends no request and ends with the text for a failed decline.
  if (!token_.empty()) {
    showAuthError(error_, "");
    setBusy(button_, true);
    const auto reply =
        co_await apiClientProvider()->post("/auth/invitation-decline", {}, {.query = {{"token", token_}}});
    setBusy(button_, false);
    // If the server hasn't answered, the invitation may well be open.
    const bool isUnanswered = !reply && (reply.error().status == 0 || reply.error().status >= 500);
    // Status 0 or 503 stops here, whereas a 404 goes on and replaces the question.
    if (isUnanswered) co_return showAuthError(error_, apiErrorText(reply.error()));
    declined = reply.has_value();
  }
  content_.clear().add(paragraph(declined ? texts.hosts_declined : texts.hosts_declineFailed, "headline"));
  if (declined) content_.add(paragraph(texts.hosts_declinedBody, "secondary"));
  content_.add(authBackToLoginButton());
}

}  // namespace app
