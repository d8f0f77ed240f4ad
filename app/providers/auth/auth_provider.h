// Who is signed in, and everything that changes it.
#pragma once

#include <string>
#include <variant>

#include "core/network/session.h"
#include "core/router/redirect.h"
#include "data/models/auth_models.h"
#include "services/storage_service.h"
#include "toolkit/state/provider.h"

namespace app {

class AuthRepository;

struct AuthState {
  struct Initial {
    bool operator==(const Initial&) const = default;
  };
  struct Loading {
    bool operator==(const Loading&) const = default;
  };
  struct Authenticated {
    UserModel user;
    bool operator==(const Authenticated&) const = default;
  };
  struct Unauthenticated {
    bool operator==(const Unauthenticated&) const = default;
  };
  /// Nobody is signed in: the last try has failed.
  struct Error {
    std::string message;
    bool operator==(const Error&) const = default;
  };
  std::variant<Initial, Loading, Authenticated, Unauthenticated, Error> value;

  bool operator==(const AuthState&) const = default;
  /// A sign-in is on its way, or it is not yet known whether somebody is signed in.
  bool isLoading() const { return value.index() < 2; }
  /// The signed-in user, or null.
  const UserModel* user() const {
    const auto* signedIn = std::get_if<Authenticated>(&value);
    return signedIn ? &signedIn->user : nullptr;
  }
  /// Why the last sign-in failed; empty if it has not.
  std::string error() const {
    const auto* failed = std::get_if<Error>(&value);
    return failed ? failed->message : "";
  }
};

/// Operations that sign somebody in end in the state `Authenticated`, once the session is stored, or in `Error`. Those
/// of the signed-in user (a new password, another name) return their failure and leave the user signed in.
class AuthNotifier : public ValueNotifier<AuthState> {
 public:
  AuthNotifier();

  /// To be called once, at the start: brings back the last session, even without a connection. Sign-ins wait for it.
  void restore() { restored_ = start(restoreSession()); }
  /// Who is signed in, as soon as that is known.
  Task<std::optional<UserModel>> currentUser();

  /// `remember`: whether the sign-in page is filled in the next time; if missing, that stays as it was. The result is
  /// the address that must be verified first; usually empty.
  Task<std::string> login(std::string username, std::string password, std::optional<bool> remember = {});
  /// Whoever is signed in stays signed in until the ticket is accepted.
  Task<Result<>> loginWithSsoTicket(std::string ticket);
  /// Waits for the browser (services/auth/desktop_google_auth.h). False, without an error in the
  /// state, if the user has declined there.
  Task<bool> loginWithGoogle();
  /// Forgets the session on this device.
  Task<void> logout();

  struct Registration {
    std::string message;
    std::string addressToVerify;  ///< a code was sent there; often empty
  };
  /// Creates an account, but signs nobody in. None if that has failed: the state says why.
  Task<std::optional<Registration>> registerUser(RegisterRequest request);
  /// Each new page calls this: an earlier page's error doesn't belong there.
  void clearError();

  Task<Result<>> changePassword(ChangePasswordRequest request);
  Task<Result<>> uploadAvatar(std::string picture, std::string contentType, std::string fileName);
  Task<Result<>> updateUserProfile(std::string firstName, std::string lastName);
  Task<Result<>> refreshUserProfile();
  Task<Result<>> deleteAccount();

 private:
  Task<void> restoreSession();
  Task<void> refreshTokenDaily();
  Task<Result<UserModel>> signIn(Task<Result<UserModel>> request);
  Task<void> forgetSession();
  Task<void> remember(std::string username, std::string password);
  bool remembers(const UserModel* user) const;
  void showSignedIn(const Result<UserModel>& user);
  Result<> updateUser(const Result<UserModel>& user);

  const std::shared_ptr<AuthRepository> repository_;
  const std::shared_ptr<Session> session_ = sessionProvider();
  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  std::optional<Future<void>> restored_;
  Subscription expiry_;
};

inline Provider<AuthNotifier> authNotifierProvider{Keep::always};

/// What the navigation guard wants to know about the session.
inline GuardState guardStateOf(const AuthState& auth) {
  const UserModel* user = auth.user();
  return {.loading = auth.isLoading(),
          .signedIn = user != nullptr,
          .administrator = user && user->isAdmin(),
          .mustSetPassword = user && !user->passwordLoginEnabled && user->provisionedVia == "PORTAL_SSO"};
}

}  // namespace app
