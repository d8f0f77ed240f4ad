/*
 * Posts the address and code to the service and turns two known refusals into ordinary results.
 */
#include "providers/auth/email_verification.h"

namespace app {

Task<Result<EmailCodeResult>> EmailVerificationApi::verify(std::string email, std::string code) {
  const auto reply = co_await client_->post("/auth/verify-email", ValueMap{{"email", email}, {"code", code}});
  if (reply) co_return EmailCodeResult::verified;
  const ApiException& refusal = reply.error();
  // Status and code must both match. A 400 with some other code is passed on below as a failure,
  // not reported as a wrong code.
  if (refusal.status == 400 && refusal.code == "CODE_EXPIRED") co_return EmailCodeResult::expired;
  if (refusal.status == 400 && refusal.code == "INVALID_CODE") co_return EmailCodeResult::invalid;
  co_return std::unexpected(refusal);
}

Task<Result<>> EmailVerificationApi::resend(std::string email) {
  co_return done(co_await client_->post("/auth/resend-verification", ValueMap{{"email", email}}));
}

}  // namespace app
