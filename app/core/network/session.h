// Who is signed in: the session's tokens and user, one shared refresh, and how a session ends.
#pragma once

#include <optional>

#include "core/network/http_client.h"
#include "core/storage/secret_store.h"

namespace app {

/// Raised when the server has ended the session. Whoever shows it to the user lowers it again.
inline Provider<ValueNotifier<bool>> sessionRevokedProvider{Keep::always};
/// Raised when the tokens cannot be renewed any more. The authentication notifier lowers it again.
inline Provider<ValueNotifier<bool>> sessionExpiredProvider{Keep::always};
/// True while this device changes the password or deletes the account, which ends its own session too.
inline Provider<ValueNotifier<bool>> ownSessionEndsProvider{Keep::always};

enum class SessionEndedReason { passwordChanged, tokenUnusable, accountDisabled };
/// Why the session was last revoked. Set before the flag is raised.
inline Provider<ValueNotifier<SessionEndedReason>> sessionEndedReasonProvider{Keep::always};

/// The failure of what was begun in an earlier session.
ApiException sessionOver();

/// Held in memory and in the secret store, so that it survives a restart. Sessions are numbered:
/// what was begun in an earlier one changes nothing in the present one.
class Session : public Lifetime, public std::enable_shared_from_this<Session> {
 public:
  explicit Session(std::shared_ptr<HttpClient> http = httpClientProvider(),
                   std::shared_ptr<SecretStore> secrets = secretStoreProvider());

  struct Content {
    std::string accessToken, refreshToken;
    std::string user;  ///< the user's record, as JSON
  };
  /// Someone signed in. Fails if it cannot be stored.
  Task<Result<>> begin(Content content);
  /// The user got new tokens, with a new password. They hold also if they cannot be stored.
  void renew(Content content);
  /// Someone signed out. Fails if the stored session cannot be removed.
  Task<Result<>> end();
  int number() const { return number_; }

  /// The user's record; empty when nobody is signed in. It is also empty when that cannot be found out: then the user
  /// is a guest until the next start.
  Task<std::string> user();
  /// Whether somebody is signed in, as far as that is known.
  bool hasUser() const { return content_ && !content_->accessToken.empty(); }
  void setUser(std::string user);

  /// A token that the server takes, renewed first if it has expired; empty when nobody is signed
  /// in. For REST calls, ApiClient sees to it.
  Task<Result<std::string>> accessToken();
  /// Renews the tokens. Everybody who asks while one renewal runs gets its result.
  Task<Result<>> refresh();

  /// The token to try again with after a 401; empty if the refusal stands.
  Task<std::string> newerToken(std::string refusedToken);
  /// Ends the session if that is what a refusal is about; false if it is about something else.
  bool heed(const ApiException& refusal);

 private:
  Task<void> load();
  void replace(Content content);
  Task<bool> store();
  Task<void> refreshFor(Completer<Result<>> everybody);
  Task<Result<>> refreshOnce();
  void expire();

  const std::shared_ptr<HttpClient> http_;
  const std::shared_ptr<SecretStore> secrets_;
  int number_ = 0;
  std::optional<Content> content_;  // none before the first use
  std::optional<Future<Result<>>> refreshing_;
};

inline Provider<Session> sessionProvider{Keep::always};

}  // namespace app
