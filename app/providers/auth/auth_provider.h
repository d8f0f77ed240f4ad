// Who is signed in.
#pragma once

#include <string>
#include <variant>

#include "core/router/redirect.h"
#include "data/models/user_model.h"
#include "toolkit/state/provider.h"

namespace app {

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
  struct Error {
    std::string message;
    bool operator==(const Error&) const = default;
  };
  std::variant<Initial, Loading, Authenticated, Unauthenticated, Error> value;

  bool operator==(const AuthState&) const = default;
  bool isLoading() const { return value.index() < 2; }
  /// The signed-in user, or null.
  const UserModel* user() const {
    const auto* signedIn = std::get_if<Authenticated>(&value);
    return signedIn ? &signedIn->user : nullptr;
  }
};

class AuthNotifier : public ValueNotifier<AuthState> {
 public:
  AuthNotifier() : ValueNotifier({AuthState::Unauthenticated{}}) {}
  Task<void> logout() {
    set({AuthState::Unauthenticated{}});
    co_return;
  }
};

inline Provider<AuthNotifier> authNotifierProvider{Keep::always};

/// What the navigation guard wants to know about the session.
inline GuardState guardStateOf(const AuthState& auth) {
  const UserModel* user = auth.user();
  return {.loading = auth.isLoading(),
          .signedIn = user != nullptr,
          .administrator = user && user->isAdmin(),
          .mustSetPassword =
              user && !user->passwordLoginEnabled && user->provisionedVia == "PORTAL_SSO"};
}

}  // namespace app
