// Signs in with the user's own browser: opens the provider's page there and waits on a port of this
// machine for what it sends back (RFC 8252, with the proof key of RFC 7636).
#pragma once

#include <optional>

#include "core/errors/api_exception.h"
#include "toolkit/async/task.h"
#include "toolkit/state/provider.h"

namespace app {

/// What the meeting service exchanges for a session.
struct DesktopAuthCode {
  std::string code, codeVerifier, redirectUri;
};

/// Makes one attempt at a time. Its port is open only meanwhile.
class DesktopGoogleAuth : public Lifetime {
 public:
  explicit DesktopGoogleAuth(std::chrono::milliseconds patience = std::chrono::seconds(180)) : patience_(patience) {}

  static bool isAvailable();

  /// None if the user has declined in the browser, or cancelled here.
  Task<Result<std::optional<DesktopAuthCode>>> authorize();
  void cancel();

 private:
  struct Attempt;
  const std::chrono::milliseconds patience_;
  std::weak_ptr<Attempt> attempt_;
};

inline Provider<DesktopGoogleAuth> desktopGoogleAuthProvider;

}  // namespace app
