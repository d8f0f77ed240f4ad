/*
 * Signs people in and manages their account through the API client, and keeps the stored session
 * in step with the replies. The ways to sign in differ only in path and body and meet in signIn(),
 * which stores the session before it hands out the user. Calls that return a fresh profile go
 * through keepUser(), so that getCachedUser() later finds the newest one. The user is stored as
 * JSON text, written and read back with the same record.
 */
#include "data/repositories/auth_repository.h"

#include <glib.h>

#include "core/utils/json.h"

namespace app {
namespace {

// Only "data" counts here, while unwrapped() would fall back to the reply itself.
Result<AuthResponse> authResponseIn(const Value& reply) {
  const Value* data = reply.at("data");
  return AuthResponse::fromJson(data ? *data : Value());
}

Session::Content sessionOf(const AuthResponse& response) {
  return {.accessToken = response.accessToken,
          .refreshToken = response.refreshToken,
          .user = toJsonText(response.user.toJson())};
}

}  // namespace

AuthRepository::AuthRepository(std::shared_ptr<ApiClient> client, std::shared_ptr<Session> session)
    : client_(std::move(client)), session_(std::move(session)) {}

Task<Result<UserModel>> AuthRepository::login(std::string username, std::string password) {
  return signIn("/auth/login", LoginRequest{.username = username, .password = password}.toJson());
}

// As in OAuth with PKCE, the code is only good together with the verifier and the redirect address
// of the request that produced it.
Task<Result<UserModel>> AuthRepository::loginWithGoogleDesktopCode(std::string code, std::string codeVerifier,
                                                                   std::string redirectUri) {
  return signIn("/auth/google/desktop",
                ValueMap{{"code", code}, {"codeVerifier", codeVerifier}, {"redirectUri", redirectUri}});
}

Task<Result<UserModel>> AuthRepository::loginWithSsoTicket(std::string ticket) {
  return signIn("/sso/consume", ValueMap{{"ticket", ticket}});
}

// The path is kept as a bare pointer while the task is suspended, so it must be a literal or
// outlive the task. The body is taken by value for the same reason.
Task<Result<UserModel>> AuthRepository::signIn(const char* path, Value body) {
  const auto response = andThen(co_await client_->post(path, std::move(body)), authResponseIn);
  if (!response) {
    g_message("Sign-in by %s failed: %s", path, response.error().message.c_str());
    co_return std::unexpected(response.error());
  }
  // If the session can't be begun, the sign-in counts as failed, even though the server accepted
  // it.
  const auto begun = co_await session_->begin(sessionOf(*response));
  if (!begun) co_return std::unexpected(begun.error());
  co_return response->user;
}

Task<Result<RegisterResponse>> AuthRepository::registerUser(RegisterRequest request) {
  co_return andThen(co_await client_->post("/auth/register", request.toJson()), RegisterResponse::fromJson);
}

Task<Result<>> AuthRepository::logout() { return session_->end(); }

Task<std::optional<UserModel>> AuthRepository::getCachedUser() {
  const std::string text = co_await session_->user();
  if (text.empty()) co_return std::nullopt;
  const auto stored = parseJson(text);
  // Text that isn't JSON becomes a null value, so that fromJson() judges it like any other stored
  // user.
  auto user = UserModel::fromJson(stored.value_or(Value()));
  if (user) co_return std::move(*user);
  g_warning("The user of the stored session cannot be read: %s", user.error().message.c_str());
  // The stored session goes along with its unreadable user, and a new sign-in is needed. Whether
  // ending it worked makes no difference to the answer, which is none.
  std::ignore = co_await session_->end();
  co_return std::nullopt;
}

// A failed reply or an unreadable user is passed on as an error and leaves the stored user as it
// was.
Result<UserModel> AuthRepository::keepUser(const Result<Value>& reply) {
  auto user = andThen(reply, [](const Value& body) { return UserModel::fromJson(unwrapped(body, "user")); });
  if (user) session_->setUser(toJsonText(user->toJson()));
  return user;
}

Task<Result<UserModel>> AuthRepository::getUserProfile() {
  co_return keepUser(co_await client_->get("/users/profile"));
}

Task<Result<UserModel>> AuthRepository::updateUserProfile(std::string firstName, std::string lastName) {
  co_return keepUser(
      co_await client_->put("/users/profile", ValueMap{{"firstName", firstName}, {"lastName", lastName}}));
}

Task<Result<UserModel>> AuthRepository::uploadAvatar(std::string picture, std::string contentType,
                                                     std::string fileName) {
  // A vector copies the elements of its initializer list. With the picture behind a shared
  // pointer, that copies a pointer and not the bytes.
  std::vector<HttpPart> parts{{"file", fileName, contentType, std::make_shared<std::string>(std::move(picture))}};
  co_return keepUser(co_await client_->upload("/users/profile/avatar", std::move(parts)));
}

Task<Result<>> AuthRepository::changePassword(ChangePasswordRequest request) {
  const auto reply = co_await client_->post("/users/password", request.toJson());
  if (!reply) co_return std::unexpected(reply.error());
  const Value* data = reply->at("data");
  // Without an object here there are no new tokens: the change has succeeded and the present
  // session goes on.
  if (!data || !data->as<ValueMap>()) co_return {};
  const auto response = AuthResponse::fromJson(*data);
  if (!response) co_return std::unexpected(response.error());
  session_->renew(sessionOf(*response));
  co_return {};
}

Task<Result<>> AuthRepository::forgotPassword(std::string email) {
  co_return done(co_await client_->post("/auth/forgot-password", ValueMap{{"email", email}}));
}

Task<Result<>> AuthRepository::resetPassword(ResetPasswordRequest request) {
  co_return done(co_await client_->post("/auth/reset-password", request.toJson()));
}

Task<bool> AuthRepository::isResetTokenValid(std::string token) {
  const auto reply = co_await client_->get("/auth/reset-password/validate", {.query = {{"token", token}}});
  const bool* valid = reply ? reply->get<bool>("valid") : nullptr;
  // A reply without a boolean "valid" counts as valid too, just like a failed request.
  co_return !valid || *valid;
}

// Leaves the stored session alone; logout() is what ends it.
Task<Result<std::optional<Time>>> AuthRepository::deleteAccount() {
  co_return andThen(co_await client_->remove("/users/me", ValueMap{{"confirmation", ""}}),
                    [](const Value& reply) -> Result<std::optional<Time>> {
                      const Value* data = reply.at("data");
                      const auto* time = data ? data->get<std::string>("purgeAfter") : nullptr;
                      // A missing or unreadable time is still a success, only without a date.
                      return time ? parseServerTime(*time) : std::nullopt;
                    });
}

}  // namespace app
