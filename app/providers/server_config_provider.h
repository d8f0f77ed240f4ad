// What the meeting service publishes about itself. Asked for once in each run; without an answer
// the last one counts.
#pragma once

#include <map>

#include "core/network/api_client.h"
#include "providers/app_update.h"

namespace app {

struct ServerConfig {
  enum class Answer { awaited, missing, known };
  Answer answer = Answer::awaited;
  bool googleAuthEnabled = false;
  std::vector<std::string> dialInNumbers;
  std::map<std::string, AppUpdatePolicy> updates;  // by platform: "linux", "windows" ...

  static ServerConfig of(const Value& published);
  bool operator==(const ServerConfig&) const = default;
};

/// Begins with nothing offered, and changes when the answer is there. Also sets the server's clock and
/// tells the update notifier which versions are supported.
class ServerConfigNotifier : public StateNotifier<ServerConfig> {
 public:
  ServerConfigNotifier() : StateNotifier({}) { spawn(load()); }

  /// Asks once more.
  Task<void> load();
};

inline Provider<ServerConfigNotifier> serverConfigProvider{Keep::always};

}  // namespace app
