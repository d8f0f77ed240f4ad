// Confirms the address of a new account with the code that was mailed to it.
#pragma once

#include "core/network/api_client.h"

namespace app {

enum class EmailCodeResult { verified, expired, invalid };

class EmailVerificationApi : public Lifetime {
 public:
  explicit EmailVerificationApi(std::shared_ptr<ApiClient> client = apiClientProvider()) : client_(std::move(client)) {}

  Task<Result<EmailCodeResult>> verify(std::string email, std::string code);
  Task<Result<>> resend(std::string email);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<EmailVerificationApi> emailVerificationApiProvider{Keep::always};

}  // namespace app
