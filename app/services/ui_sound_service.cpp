/*
 * Loads short sounds from WAV files when they are first wanted and plays them through the given
 * speakers. play() looks in the map, fills a new entry by readSound(), and hands the shared
 * samples on.
 */
#include "services/ui_sound_service.h"

#include <array>
#include <cstring>
#include <fstream>
#include <iterator>

#include "core/utils/assets.h"

namespace app {
namespace {

/// What scripts/sounds.py writes, and nothing else: 48 kHz, one channel, 16 bits after a plain header.
media::Speakers::Sound readSound(const std::string& file) {
  std::ifstream stream(file, std::ios::binary);
  const std::string bytes{std::istreambuf_iterator(stream), {}};
  constexpr std::size_t kHeader = 44;
  constexpr std::array<std::uint32_t, 4> kForm = {1 | 1 << 16, media::kSampleRate, 2 * media::kSampleRate,
                                                  2 | 16 << 16};
  // The size comes first, as the comparisons read up to byte 40. A file that can't be opened gives
  // no bytes and ends here, too.
  if (bytes.size() <= kHeader || std::memcmp(&bytes[20], kForm.data(), sizeof kForm) || bytes.compare(36, 4, "data"))
    return nullptr;
  // A file of 1044 bytes gives 500 samples.
  std::vector<std::int16_t> samples((bytes.size() - kHeader) / 2);
  std::memcpy(samples.data(), &bytes[kHeader], 2 * samples.size());
  return std::make_shared<const std::vector<std::int16_t>>(std::move(samples));
}

}  // namespace

void UiSoundService::play(const std::string& asset, media::Speakers& speakers) {
  // A failed sound keeps its null entry, so its file is tried, and the warning logged, only once.
  const auto [sound, isNew] = sounds_.try_emplace(asset);
  if (isNew) {
    sound->second = readSound(assetFile(asset));
    if (!sound->second) g_warning("UiSoundService: failed to load %s", asset.c_str());
  }
  if (sound->second) speakers.play(sound->second);
}

}  // namespace app
