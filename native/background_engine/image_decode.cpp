/*
 * Decodes a picture file with stb_image and reorders its bytes to B, G, R, A.
 */
#include "background_engine/image_decode.h"

#include <libyuv.h>

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_JPEG
#define STBI_ONLY_PNG
#define STBI_ONLY_BMP
#define STBI_MAX_DIMENSIONS 16384  // a file of some bytes can't ask for gigabytes
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#pragma clang diagnostic pop

#include <memory>

namespace bg_engine {

bool loadImageBGRA(const std::string& path, std::vector<uint8_t>& out, int& width, int& height) {
  int w = 0, h = 0, channels = 0;
  // The 4 asks for four channels whatever the file has, so a picture without alpha comes out
  // opaque.
  const std::unique_ptr<uint8_t, decltype(&stbi_image_free)> rgba(stbi_load(path.c_str(), &w, &h, &channels, 4),
                                                                  stbi_image_free);
  if (!rgba || w <= 0 || h <= 0) return false;
  out.resize(size_t(w) * h * 4);
  // libyuv names the channels from the highest byte of a little-endian word: its ABGR is R, G, B,
  // A in memory.
  libyuv::ABGRToARGB(rgba.get(), w * 4, out.data(), w * 4, w, h);
  width = w;
  height = h;
  return true;
}

}  // namespace bg_engine
