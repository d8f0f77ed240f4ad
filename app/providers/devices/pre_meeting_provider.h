// What the user wants of camera, microphone and speakers.
#pragma once

#include <optional>
#include <string>

#include "data/models/background_effect.h"
#include "services/stored_value.h"

namespace app {

/// Set in the lobby, and kept up to date in the meeting: people join with these, and come back with them after a lost
/// connection. No device id stands for the system's default. Chosen devices stay chosen, also after a restart.
struct PreMeetingPreferences {
  bool cameraEnabled = false;
  bool micEnabled = false;
  std::optional<std::string> cameraDeviceId, micDeviceId, audioOutputDeviceId;
  BackgroundEffect backgroundEffect;

  static PreMeetingPreferences read(const StorageService& storage);
  void write(StorageService& storage) const;
  bool operator==(const PreMeetingPreferences&) const = default;
};
inline Provider<StoredValue<PreMeetingPreferences>> preMeetingPreferencesProvider{Keep::always};

/// In the storage: the name under which a guest was in a meeting, to be offered again.
inline constexpr const char* kGuestName = "guest_display_name";

}  // namespace app
