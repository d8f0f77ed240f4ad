// How many people a page of a meeting's gallery shows on this device.
#pragma once

#include <span>

#include "services/stored_value.h"

namespace app {

struct GalleryPageSize {
  /// The choices, the smallest first.
  static std::span<const int> optionsFor(bool isWide);
  /// The size if it is one of the choices, otherwise the usual one.
  static int sanitizeFor(int size, bool isWide);
};

/// For both forms of the window.
struct GalleryPageSizes {
  int narrow = 4, wide = 9;

  int of(bool isWide) const { return isWide ? wide : narrow; }
  static GalleryPageSizes read(const StorageService& storage);
  void write(StorageService& storage) const;
  bool operator==(const GalleryPageSizes&) const = default;
};

class GalleryPageSizeNotifier : public StoredValue<GalleryPageSizes> {
 public:
  void set(int size, bool isWide) {
    change(isWide ? &GalleryPageSizes::wide : &GalleryPageSizes::narrow, GalleryPageSize::sanitizeFor(size, isWide));
  }
};
inline Provider<GalleryPageSizeNotifier> galleryPageSizeProvider{Keep::always};

/// Which page of the meeting's gallery is shown. If there are no pages, the gallery isn't on screen.
struct GalleryPage {
  int page = 0, pages = 0;
  bool operator==(const GalleryPage&) const = default;
};
inline Provider<ValueNotifier<GalleryPage>> galleryPageProvider{Keep::always};

}  // namespace app
