/*
 * Compares the installed version with the published policy and decides whether an update is shown.
 * The policy becomes the state, offer reads that state, and putting an update off stores a note
 * that later offers compare with.
 */
#include "providers/app_update.h"

#include "config/app_version.h"
#include "core/utils/date_time_utils.h"
#include "core/utils/versions.h"

namespace app {

constexpr const char* kPutOff = "app_update_dismissed_version";

static std::string putOffToday(const std::string& version) {
  return version + "|" + DateTimeUtils::today();  // "1.5|2026-12-24"
}

AppUpdateStatus AppUpdateStatus::of(const std::string& installed, const AppUpdatePolicy& policy) {
  Action action = Action::none;
  if (isOlderThan(installed, policy.latestVersion)) action = Action::optional;
  // Tested last, so that required wins: with 1.2 installed, 1.5 as latest and 1.3 as minimum, both
  // tests hold.
  if (isOlderThan(installed, policy.minSupportedVersion)) action = Action::required;
  if (action == Action::none) return {};
  return {action, policy.latestVersion, policy.downloadUrl};
}

void AppUpdateNotifier::setPolicy(const AppUpdatePolicy& policy) { set(AppUpdateStatus::of(appVersion(), policy)); }

bool AppUpdateNotifier::offer() {
  const auto& [action, version, url] = state();
  if (action == AppUpdateStatus::Action::none) return false;
  // A required update skips both checks and is offered at each call.
  if (action == AppUpdateStatus::Action::optional &&
      (offered_ == version || storage_->getString(kPutOff) == putOffToday(version))) {
    return false;
  }
  offered_ = version;
  return true;
}

void AppUpdateNotifier::putOffForToday() {
  if (!state().version.empty()) storage_->setString(kPutOff, putOffToday(state().version));
}

void AppUpdateNotifier::startAnew() {
  storage_->remove(kPutOff);
  offered_.reset();
  set({});
}

}  // namespace app
