// What sign-in, registration and password changes send and receive.
#pragma once

#include "data/models/user_model.h"

namespace app {

struct LoginRequest {
  RECORD(LoginRequest);
  FIELD(std::string, username);
  FIELD(std::string, password);
};

struct RegisterRequest {
  RECORD(RegisterRequest);
  FIELD(std::string, email);
  FIELD(std::string, password);
  FIELD(std::string, confirmPassword);
  FIELD(std::string, firstName);
  FIELD(std::string, lastName);
  FIELD(std::string, organizationName);
};

struct ResetPasswordRequest {
  RECORD(ResetPasswordRequest);
  FIELD(std::string, token);
  FIELD(std::string, newPassword);
};

struct ChangePasswordRequest {
  RECORD(ChangePasswordRequest);
  FIELD(std::optional<std::string>, currentPassword);
  FIELD(std::string, newPassword);
  FIELD(std::optional<std::string>, username);
};

/// The reply of every sign-in, and of a password change that issues new tokens.
struct AuthResponse {
  RECORD(AuthResponse);
  FIELD(std::string, accessToken);
  FIELD(std::string, refreshToken);
  FIELD(std::string, tokenType, "Bearer");
  FIELD(std::optional<std::int64_t>, expiresIn);
  FIELD(UserModel, user);
};

struct RegisterResponse {
  RECORD(RegisterResponse);
  FIELD(bool, success);
  FIELD(std::optional<std::string>, message);
  FIELD(std::optional<UserModel>, user);
  FIELD(std::optional<std::string>, verificationEmailSent);  ///< the address that got the code
  FIELD(std::optional<Time>, registeredAt);
};

struct RefreshTokenResponse {
  RECORD(RefreshTokenResponse);
  FIELD(std::string, accessToken);
  FIELD(std::optional<std::string>, refreshToken);
  FIELD(std::optional<std::int64_t>, expiresIn);
};

}  // namespace app
