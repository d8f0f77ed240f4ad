/*
 * Loads and saves the three chosen device ids, each under its own storage key; one table serves
 * both directions, so they can't drift apart. The other wishes are not stored here: read() leaves
 * them at their defaults.
 */
#include "providers/devices/pre_meeting_provider.h"

namespace app {

using ChosenDevice = std::pair<const char*, std::optional<std::string> PreMeetingPreferences::*>;
constexpr ChosenDevice kChosenDevices[] = {{"camera_id", &PreMeetingPreferences::cameraDeviceId},
                                           {"microphone_id", &PreMeetingPreferences::micDeviceId},
                                           {"speakers_id", &PreMeetingPreferences::audioOutputDeviceId}};

PreMeetingPreferences PreMeetingPreferences::read(const StorageService& storage) {
  PreMeetingPreferences wishes;
  for (const auto& [key, id] : kChosenDevices) wishes.*id = storage.getString(key);
  return wishes;
}

void PreMeetingPreferences::write(StorageService& storage) const {
  for (const auto& [key, id] : kChosenDevices) {
    // Without a choice the key has to go, or the next read() would bring the former id back.
    if (const auto& chosen = this->*id)
      storage.setString(key, *chosen);
    else
      storage.remove(key);
  }
}

}  // namespace app
