// What must never lie readable on the disk: the session's tokens, the signed-in user, a remembered password. Kept by
// the desktop's Secret Service, separately for each meeting service.
#pragma once

#include <optional>
#include <string>

#include "toolkit/async/turns.h"
#include "toolkit/state/provider.h"

namespace app {

/// Calls run one after another, in the order in which they were made. Writing and removing finish even if the program
/// is closed. A failure of the Secret Service is thrown as a std::runtime_error.
class SecretStore : public Lifetime, public std::enable_shared_from_this<SecretStore> {
 public:
  virtual ~SecretStore() = default;
  virtual Task<std::optional<std::string>> read(std::string key);
  virtual Task<void> write(std::string key, std::string value);
  virtual Task<void> remove(std::string key);
  /// Whoever has refused to open the keyring isn't asked again at once, but at their next sign-in they are.
  void askAgain();

 private:
  Turns turns_;
};

inline Provider<SecretStore> secretStoreProvider{Keep::always};

}  // namespace app
