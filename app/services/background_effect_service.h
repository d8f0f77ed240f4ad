// What can stand behind the user in place of their room: pictures that come with the program, one
// of their own, or a blur.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "data/models/background_effect.h"
#include "media/tracks.h"
#include "services/host_services.h"
#include "services/storage_service.h"

namespace app {

struct BackgroundPreset {
  const char* id;
  const char* label;

  std::string assetPath() const;
  /// Where the picture lies once the program is installed.
  std::string file() const;
  BackgroundEffect effect() const;
};

/// In the order in which they are offered.
inline constexpr std::array<BackgroundPreset, 13> kBackgroundPresets = {{
    {"glass_warm", "Warm Glass"},
    {"glass_reeded", "Reeded Glass"},
    {"glass_frost", "Frosted Glass"},
    {"executive_office", "Executive Office"},
    {"conference_room", "Conference Room"},
    {"tech_office", "Tech Office"},
    {"home_office", "Home Office"},
    {"library", "Library"},
    {"urban_loft", "Urban Loft"},
    {"living_room", "Living Room"},
    {"beach_house", "Beach House"},
    {"tropical_garden", "Tropical Garden"},
    {"mountain_lake", "Mountain Lake"},
}};

/// How often an effect could not be applied. Whoever shows the camera tells the user.
inline Provider<ValueNotifier<int>> backgroundEffectFailuresProvider{Keep::always};

class BackgroundEffectService : public Lifetime {
 public:
  /// `pictures`: the folder for the user's own, by default below their data folder. `processedTrack`: what track() will
  /// be called.
  explicit BackgroundEffectService(std::string pictures = defaultFolder(),
                                   std::string processedTrack = "camera-with-effect");

  /// Whether this machine can do it.
  Task<bool> isSupported();

  /// What was chosen last; none if that is not there any more.
  BackgroundEffect loadSavedEffect() const;
  void saveEffect(const BackgroundEffect& effect);

  /// Makes a picture of the user's ready: upright, no larger than a camera's, and a copy, so that
  /// it stays when the original goes. Nothing if it can't be read.
  Task<std::optional<BackgroundEffect>> keepPicture(std::string path);

  /// Once this completes, track() shows the effect. If it fails, the effect before stays in force.
  Task<void> apply(std::string cameraTrack, BackgroundEffect effect);
  /// The camera isn't needed any more.
  Task<void> release();

  const BackgroundEffect& inForce() const { return inForce_; }
  /// The camera's pictures with the effect; null as long as there was none.
  const std::shared_ptr<media::VideoTrack>& track() const { return track_; }

  static std::string defaultFolder();

 private:
  const std::string pictures_, processedTrack_;
  const std::shared_ptr<StorageService> storage_ = storageServiceProvider();
  const std::shared_ptr<Messenger> host_ = hostServicesProvider();
  std::string camera_;
  BackgroundEffect inForce_;
  std::shared_ptr<media::VideoTrack> track_;
};
inline Provider<BackgroundEffectService> backgroundEffectServiceProvider{
    [] { return std::make_shared<BackgroundEffectService>(); }, Keep::always};

}  // namespace app
