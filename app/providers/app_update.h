// Whether the service still supports the installed version, or has a newer one.
#pragma once

#include <optional>
#include <string>

#include "services/storage_service.h"

namespace app {

enum class AppUpdateAction { none, optional, required };

struct AppUpdateStatus {
  AppUpdateAction action = AppUpdateAction::none;
  std::string version;      ///< the newest one; may be unknown
  std::string downloadUrl;  ///< may be unknown

  bool operator==(const AppUpdateStatus&) const = default;
};

/// Remembers the update that the user has put off for today.
class UpdatePromptMemory {
 public:
  void remember(const std::string& version);
  bool isSilenced(const std::string& version) const;

 private:
  std::shared_ptr<StorageService> storage_ = storageServiceProvider();
};

}  // namespace app
