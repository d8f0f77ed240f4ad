/*
 * Offers the page sizes for wide and narrow windows, and reads and writes the chosen one for each
 * under its own key.
 */
#include "providers/preferences/gallery_prefs_provider.h"

#include <algorithm>

namespace app {

constexpr const char *kNarrow = "gallery_page_size_narrow", *kWide = "gallery_page_size";

std::span<const int> GalleryPageSize::optionsFor(bool isWide) {
  static constexpr int kWideSizes[] = {9, 16, 30, 42, 49}, kNarrowSizes[] = {4, 9};
  return isWide ? std::span<const int>(kWideSizes) : kNarrowSizes;
}

int GalleryPageSize::sanitizeFor(int size, bool isWide) {
  const auto options = optionsFor(isWide);
  // An unknown size gives the smallest choice: 25 in a wide window becomes 9, although 30 is
  // nearer.
  return std::ranges::count(options, size) ? size : options.front();
}

GalleryPageSizes GalleryPageSizes::read(const StorageService& storage) {
  const auto stored = [&](const char* key, bool isWide) {
    const auto options = GalleryPageSize::optionsFor(isWide);
    // Compares texts instead of parsing a number, so a missing or garbled entry matches no choice
    // and the smallest is taken.
    const auto isStored = [text = storage.getString(key)](int size) { return text == std::to_string(size); };
    const auto found = std::ranges::find_if(options, isStored);
    return found == options.end() ? options.front() : *found;
  };
  return {stored(kNarrow, false), stored(kWide, true)};
}

void GalleryPageSizes::write(StorageService& storage) const {
  storage.setString(kNarrow, std::to_string(narrow));
  storage.setString(kWide, std::to_string(wide));
}

}  // namespace app
