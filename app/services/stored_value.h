// Preferences that belong to this device, whoever is signed in.
//
//   struct NotificationSettings {
//     bool soundEnabled = true;
//     static NotificationSettings read(const StorageService& storage);
//     void write(StorageService& storage) const;
//     bool operator==(const NotificationSettings&) const = default;
//   };
//   inline Provider<StoredValue<NotificationSettings>> notificationSettingsProvider{Keep::always};
#pragma once

#include "services/storage_service.h"

namespace app {

/// Begins as it was the last time, and stores every change at once.
template <class T>
class StoredValue : public ValueNotifier<T> {
 public:
  StoredValue() : ValueNotifier<T>(T::read(*storageServiceProvider())) {}

 protected:
  template <class Part>
  void change(Part T::* part, Part next) {
    this->update([&](T& now) { now.*part = std::move(next); });
  }

 private:
  const Subscription storing_ =
      this->listen([storage = storageServiceProvider()](const T& now) { now.write(*storage); });
};

}  // namespace app
