/*
 * Puts a picture or a blur behind the user with the help of a host service that does the image
 * work. A picture of the user's own is first made ready by keepPicture(), which neither saves nor
 * applies it. apply() sends the effect to the host, whose answer names either a registered track
 * or a virtual camera to open. The track, its camera and the effect in force change together at
 * the end of apply(), and release() clears them and tells the host.
 */
#include "services/background_effect_service.h"

#include <gdk-pixbuf/gdk-pixbuf.h>

#include <algorithm>
#include <filesystem>

#include "core/utils/assets.h"
#include "core/utils/json.h"
#include "services/loopback_track.h"

namespace app {
namespace {

constexpr const char* kChannel = "zunaro/background_effects";
constexpr const char* kStoredAs = "background_effect";
// The order has to match BackgroundEffect::Type, because the value of the enum is the index here,
// in both directions. The names themselves go into storage and to the host, so a changed name
// makes effects saved earlier read as none.
constexpr std::array<const char*, 4> kTypes = {"none", "blur", "presetImage", "customImage"};
constexpr int kMostWide = 1920, kMostHigh = 1080;

Value valueOf(const std::optional<std::string>& text) { return text ? Value(*text) : Value(); }

std::optional<std::string> textIn(const Value& map, const char* key) {
  const auto* text = map.get<std::string>(key);
  return text ? std::optional(*text) : std::nullopt;
}

Value toValue(const BackgroundEffect& effect) {
  return ValueMap{{"type", kTypes.at(int(effect.type))},
                  {"blurRadius", effect.blurRadius},
                  {"assetPath", valueOf(effect.assetPath)},
                  {"displayName", valueOf(effect.displayName)},
                  {"filePath", valueOf(effect.filePath)}};
}

// The reverse of toValue(). A missing type counts as none, and an unknown one gives a default
// effect without looking at the other entries.
BackgroundEffect fromValue(const Value& stored) {
  const auto type = std::ranges::find(kTypes, textIn(stored, "type").value_or("none"));
  if (type == kTypes.end()) return {};
  BackgroundEffect effect{.type = BackgroundEffect::Type(type - kTypes.begin()),
                          .assetPath = textIn(stored, "assetPath"),
                          .displayName = textIn(stored, "displayName"),
                          .filePath = textIn(stored, "filePath")};
  // The number may come back from JSON as whole or real, so both are tried. A real one loses its
  // fraction: 12.7 becomes 12. If neither is there, the default radius stays.
  if (const auto* whole = stored.get<std::int64_t>("blurRadius")) effect.blurRadius = int(*whole);
  if (const auto* real = stored.get<double>("blurRadius")) effect.blurRadius = int(*real);
  return effect;
}

bool isThere(const std::optional<std::string>& file) {
  std::error_code error;
  // With the error code, a path that can't be examined counts as not there instead of throwing.
  return file && std::filesystem::is_regular_file(*file, error);
}

/// The host knows no presets, only pictures. Without its picture, a preset is a gradient there.
BackgroundEffect forHost(BackgroundEffect effect) {
  if (effect.type != BackgroundEffect::Type::presetImage) return effect;
  const auto preset = std::ranges::find(kBackgroundPresets, effect.assetPath, &BackgroundPreset::assetPath);
  if (preset == kBackgroundPresets.end() || !isThere(preset->file())) return effect;
  // Only the copy for the host changes. apply() keeps the preset itself as the effect in force, so
  // choosing it again is recognised as no change.
  effect.type = BackgroundEffect::Type::customImage;
  effect.filePath = preset->file();
  return effect;
}

/// The virtual camera that the host's answer names; empty if it names none.
std::string deviceIn(const Value& answer) {
  // The answer is either the bare path of the device or a map, in which the device counts only if
  // the kind is v4l2.
  if (const auto* path = answer.as<std::string>()) return *path;
  return textIn(answer, "kind") == "v4l2" ? textIn(answer, "device").value_or("") : "";
}

void fail(const std::string& why) {
  g_warning("background effect: %s", why.c_str());
  // A count rather than a flag, so that a second failure in a row is a change of value too.
  backgroundEffectFailuresProvider()->update([](int& count) { ++count; });
}

using Picture = std::unique_ptr<GdkPixbuf, decltype(&g_object_unref)>;

/// Reads a picture in the size in which it is kept; phones store theirs lying on the side.
Picture readPicture(const std::string& path) {
  Picture picture(gdk_pixbuf_new_from_file(path.c_str(), nullptr), g_object_unref);
  // Turning comes before measuring, because it can swap width and height.
  if (picture) picture.reset(gdk_pixbuf_apply_embedded_orientation(picture.get()));
  if (!picture) return picture;
  const int width = gdk_pixbuf_get_width(picture.get());
  const int height = gdk_pixbuf_get_height(picture.get());
  // The 1 in the list keeps small pictures from being enlarged. For 4000 x 3000 the ratios are
  // 0.48 and 0.36; the smaller one wins and gives 1440 x 1080. A strip of 10000 x 2 would round to
  // a height of 0, which is why each side is at least 1.
  const double scale = std::min({1., double(kMostWide) / width, double(kMostHigh) / height});
  if (scale < 1) {
    picture.reset(gdk_pixbuf_scale_simple(picture.get(), std::max(1, int(width * scale + 0.5)),
                                          std::max(1, int(height * scale + 0.5)), GDK_INTERP_BILINEAR));
  }
  return picture;
}

/// Writes the picture into the folder, which then has no others but `inUse`. Empty if that fails.
std::string copyPicture(const std::string& path, const std::string& folder, const std::string& inUse) {
  const Picture picture = readPicture(path);
  char* data = nullptr;
  gsize size = 0;
  if (!picture || !gdk_pixbuf_save_to_buffer(picture.get(), &data, &size, "jpeg", nullptr, "quality", "92", nullptr)) {
    return "";
  }
  char* sum = g_compute_checksum_for_data(G_CHECKSUM_SHA256, reinterpret_cast<guchar*>(data), size);
  // The name comes from the encoded bytes, so the same picture chosen twice ends up in one file,
  // while a different one gets a path of its own.
  const std::string copy = folder + "/" + sum + ".jpg";
  g_free(sum);
  const bool written =
      g_mkdir_with_parents(folder.c_str(), 0700) == 0 && g_file_set_contents(copy.c_str(), data, gssize(size), nullptr);
  g_free(data);
  if (!written) return "";
  std::error_code error;
  // Old pictures go only after the new one is written. The one in use is spared, because the saved
  // effect still points to it and the user may not take the new one.
  for (const auto& old : std::filesystem::directory_iterator(folder, error))
    if (old.path() != copy && old.path() != inUse) std::filesystem::remove(old.path(), error);
  return copy;
}

}  // namespace

std::string BackgroundPreset::assetPath() const { return std::string("assets/images/backgrounds/") + id + ".jpg"; }

std::string BackgroundPreset::file() const { return assetFile(assetPath()); }

BackgroundEffect BackgroundPreset::effect() const {
  return {.type = BackgroundEffect::Type::presetImage, .assetPath = assetPath(), .displayName = label};
}

std::string BackgroundEffectService::defaultFolder() {
  return std::string(g_get_user_data_dir()) + "/qarn-meeting/backgrounds";
}

BackgroundEffectService::BackgroundEffectService(std::string pictures, std::string processedTrack)
    : pictures_(std::move(pictures)), processedTrack_(std::move(processedTrack)) {}

Task<bool> BackgroundEffectService::isSupported() {
  const auto reply = co_await host_->call(kChannel, "isSupported");
  // A failed call counts as not supported, like an answer other than true.
  co_return reply && *reply == Value(true);
}

BackgroundEffect BackgroundEffectService::loadSavedEffect() const {
  const auto stored = parseJson(storage_->getString(kStoredAs).value_or(""));
  const auto effect = stored ? fromValue(*stored) : BackgroundEffect();
  // A picture of the user's must still exist as a file. A preset only has to be in the list still;
  // its file isn't looked for here, since the host can do without it.
  const bool isGone = (effect.type == BackgroundEffect::Type::customImage && !isThere(effect.filePath)) ||
                      (effect.type == BackgroundEffect::Type::presetImage &&
                       !std::ranges::count(kBackgroundPresets, effect.assetPath, &BackgroundPreset::assetPath));
  return isGone ? BackgroundEffect() : effect;
}

void BackgroundEffectService::saveEffect(const BackgroundEffect& effect) {
  storage_->setString(kStoredAs, toJsonText(toValue(effect)));
}

Task<std::optional<BackgroundEffect>> BackgroundEffectService::keepPicture(std::string path) {
  // Storage is read here, before the work moves to the background, which then needs nothing but
  // its own copies of the three paths.
  const std::string inUse = loadSavedEffect().filePath.value_or("");
  const std::string copy =
      co_await inBackground([path, folder = pictures_, inUse] { return copyPicture(path, folder, inUse); });
  if (copy.empty()) co_return std::nullopt;
  co_return BackgroundEffect{.type = BackgroundEffect::Type::customImage,
                             .displayName = std::filesystem::path(path).filename().string(),
                             .filePath = copy};
}

Task<void> BackgroundEffectService::apply(std::string cameraTrack, BackgroundEffect effect) {
  // The camera isn't part of the comparison: the same effect on another camera needs a release()
  // first.
  if (effect == inForce_) co_return;
  const auto reply = co_await host_->call(
      kChannel, "applyEffect",
      ValueMap{{"trackId", cameraTrack}, {"effect", toValue(forHost(effect))}, {"processedTrackId", processedTrack_}});
  if (!reply) co_return fail(reply.error().message);
  auto track = media::TrackRegistry::video(textIn(*reply, "trackId").value_or(""));
  const auto camera = media::TrackRegistry::video(cameraTrack);
  if (const std::string device = deviceIn(*reply); camera && !device.empty()) {
    // Without an effect there is no use for the virtual camera, so everything is given back and
    // the plain camera remains.
    if (effect.type == BackgroundEffect::Type::none) co_return co_await release();
    track = track_;
    // A device that is already open is kept when only the effect changes; another one is opened
    // anew.
    if (!track || track->id() != device) track = co_await openLoopbackTrack(device, camera);
    if (!track) {
      fail("no pictures from " + device);
      track = camera->processed(processedTrack_);  // it stays empty: better no picture than the user's room
    }
  }
  if (!track) co_return fail("no track");
  // Kept for release(), which has to name the camera to the host.
  camera_ = std::move(cameraTrack);
  track_ = track;
  inForce_ = std::move(effect);
}

Task<void> BackgroundEffectService::release() {
  if (!track_) co_return;
  // Cleared before the wait, so that track() is null at once and a second call meanwhile returns
  // without asking the host again. The host's answer isn't looked at.
  track_.reset();
  inForce_ = {};
  co_await host_->call(kChannel, "clearEffect", ValueMap{{"trackId", camera_}, {"processedTrackId", processedTrack_}});
}

}  // namespace app
