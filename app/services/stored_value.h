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

#include "core/utils/json.h"
#include "services/storage_service.h"

namespace app {

/// Begins as it was the last time, and stores every change at once. A record has a `kStoredAs` in place of read() and
/// write(): it is kept as JSON under that key.
template <class T>
class StoredValue : public ValueNotifier<T> {
 public:
  StoredValue() : ValueNotifier<T>(read(*storageServiceProvider())) {}

 protected:
  template <class Part>
  void change(Part T::* part, Part next) {
    this->update([&](T& now) { now.*part = std::move(next); });
  }

 private:
  static T read(const StorageService& storage) {
    if constexpr (requires { T::kStoredAs; }) {
      const auto json = parseJson(storage.getString(T::kStoredAs).value_or(""));
      return json ? T::fromJson(*json).value_or(T()) : T();
    } else {
      return T::read(storage);
    }
  }
  static void write(const T& now, StorageService& storage) {
    if constexpr (requires { T::kStoredAs; })
      storage.setString(T::kStoredAs, toJsonText(now.toJson()));
    else
      now.write(storage);
  }

  const Subscription storing_ =
      this->listen([storage = storageServiceProvider()](const T& now) { write(now, *storage); });
};

}  // namespace app
