// Whether the service still supports the installed version, or has a newer one.
#pragma once

#include <optional>
#include <string>

#include "services/storage_service.h"

namespace app {

/// What the service publishes about the versions for a platform. Unknown texts are empty.
struct AppUpdatePolicy {
  std::string latestVersion, minSupportedVersion, downloadUrl;
  bool operator==(const AppUpdatePolicy&) const = default;
};

struct AppUpdateStatus {
  enum class Action { none, optional, required };
  Action action = Action::none;
  std::string version;  ///< the newest one; may be unknown
  std::string downloadUrl;

  static AppUpdateStatus of(const std::string& installed, const AppUpdatePolicy& policy);
  bool operator==(const AppUpdateStatus&) const = default;
};

/// Also keeps track of what the user has been told, so that an optional update is offered once in each
/// run, and not again on a day on which it was put off.
class AppUpdateNotifier : public StateNotifier<AppUpdateStatus> {
 public:
  AppUpdateNotifier() : StateNotifier({}) {}

  void setPolicy(const AppUpdatePolicy& policy);
  /// Whether to show the update now. It then counts as offered.
  bool offer();
  void putOffForToday();
  /// The next policy counts as news, whatever the user was told before.
  void startAnew();

 private:
  std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  std::optional<std::string> offered_;  // the version
};

inline Provider<AppUpdateNotifier> appUpdateProvider{Keep::always};

}  // namespace app
