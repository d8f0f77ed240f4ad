// Whether this device tells the user what happens, and how loudly.
#pragma once

#include "services/stored_value.h"

namespace app {

struct NotificationSettings {
  bool notificationsEnabled = true;  ///< off: nothing but calls reaches the desktop
  bool soundEnabled = true;          ///< calls ring only with it, whether or not notifications are on

  static NotificationSettings read(const StorageService& storage) {
    return {storage.getBool("notifications_enabled"), storage.getBool("notification_sound_enabled")};
  }
  void write(StorageService& storage) const {
    storage.setBool("notifications_enabled", notificationsEnabled);
    storage.setBool("notification_sound_enabled", soundEnabled);
  }
  bool operator==(const NotificationSettings&) const = default;
};

class NotificationSettingsNotifier : public StoredValue<NotificationSettings> {
 public:
  void setNotificationsEnabled(bool on) { change(&NotificationSettings::notificationsEnabled, on); }
  void setSoundEnabled(bool on) { change(&NotificationSettings::soundEnabled, on); }
};
inline Provider<NotificationSettingsNotifier> notificationSettingsProvider{Keep::always};

}  // namespace app
