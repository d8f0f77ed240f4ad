// Sign-in and account calls. What a sign-in returns is kept on this device, tokens and user, so
// that the session survives a restart.
#pragma once

#include "core/network/api_client.h"
#include "data/models/auth_models.h"

namespace app {

class AuthRepository : public Lifetime {
 public:
  explicit AuthRepository(std::shared_ptr<ApiClient> client = apiClientProvider(),
                          std::shared_ptr<Session> session = sessionProvider());

  Task<Result<UserModel>> login(std::string username, std::string password);
  Task<Result<UserModel>> loginWithGoogleDesktopCode(std::string code, std::string codeVerifier,
                                                     std::string redirectUri);
  Task<Result<UserModel>> loginWithSsoTicket(std::string ticket);
  Task<Result<RegisterResponse>> registerUser(RegisterRequest request);
  /// Forgets tokens and user on this device. The server is not told.
  Task<Result<>> logout();

  /// The user of the stored session, before the server was asked. None if nobody is signed in.
  Task<std::optional<UserModel>> getCachedUser();
  Task<Result<UserModel>> getUserProfile();
  Task<Result<UserModel>> updateUserProfile(std::string firstName, std::string lastName);
  Task<Result<UserModel>> uploadAvatar(std::string picture, std::string contentType, std::string fileName);

  Task<Result<>> changePassword(ChangePasswordRequest request);
  Task<Result<>> forgotPassword(std::string email);
  Task<Result<>> resetPassword(ResetPasswordRequest request);
  /// False only if the server says so: a failure must not keep anyone from trying.
  Task<bool> isResetTokenValid(std::string token);
  /// The time at which the account will be gone for good, if the server names one.
  Task<Result<std::optional<Time>>> deleteAccount();

 private:
  Task<Result<UserModel>> signIn(const char* path, Value body);
  Result<UserModel> keepUser(const Result<Value>& reply);

  const std::shared_ptr<ApiClient> client_;
  const std::shared_ptr<Session> session_;
};

inline Provider<AuthRepository> authRepositoryProvider{Keep::always};

}  // namespace app
