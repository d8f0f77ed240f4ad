// What the user wants of camera, microphone and speakers.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "data/models/background_effect.h"
#include "services/stored_value.h"

namespace app {

/// Set in the lobby, and kept up to date in the meeting: with it one joins, and comes back after a
/// lost connection. No device id stands for the system's default. Chosen devices stay chosen, also after a restart.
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

/// Makes a settings panel let go of the camera that it shows, because a meeting needs it.
class PreviewCaptureRelease {
 public:
  using Release = std::function<Task<void>()>;

  /// Until the subscription ends, or a later one takes its place.
  Subscription offer(Release release) {
    release_ = std::make_shared<Release>(std::move(release));
    return Subscription([this, own = release_] {
      if (release_ == own) release_ = nullptr;
    });
  }
  Task<void> release() {
    const auto release = release_;
    if (release) co_await (*release)();
  }

 private:
  std::shared_ptr<Release> release_;
};
inline Provider<PreviewCaptureRelease> previewCaptureReleaseProvider{Keep::always};

}  // namespace app
