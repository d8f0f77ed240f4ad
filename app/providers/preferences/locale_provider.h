// The language that the user has chosen for the interface.
#pragma once

#include <optional>
#include <string>

#include "services/storage_service.h"

namespace app {

/// A language code, or nothing: then the system's languages decide.
class LocaleSettingsNotifier : public StateNotifier<std::optional<std::string>> {
 public:
  LocaleSettingsNotifier();
  void setLocale(std::optional<std::string> language);
  /// The supported language that the interface shows.
  std::string resolved() const;

 private:
  std::shared_ptr<StorageService> storage_ = storageServiceProvider();
};

inline Provider<LocaleSettingsNotifier> localeProvider{Keep::always};

}  // namespace app
