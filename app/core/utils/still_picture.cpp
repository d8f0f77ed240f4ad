/*
 * Tells a picture's format by its first bytes, reads its size from the headers and, except for
 * BMP, cuts the file down to one still picture. stillPictureIn chooses the reader for the format.
 * The readers walk through the file with big and little, which give zeros past its end, so a file
 * that breaks off ends the walk instead of being read out of bounds.
 */
#include "core/utils/still_picture.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace app {
namespace {

using Still = std::optional<StillPicture>;

/// A number of so many bytes, the highest first. Beyond its end a file reads as zeros.
std::size_t big(std::string_view file, std::size_t at, std::size_t bytes) {
  std::size_t number = 0;
  for (std::size_t i = at; i < at + bytes; ++i) number = number << 8 | (i < file.size() ? std::uint8_t(file[i]) : 0);
  return number;
}
/// The lowest first.
std::size_t little(std::string_view file, std::size_t at, std::size_t bytes) {
  std::size_t number = 0;
  while (bytes--) number = number << 8 | big(file, at + bytes, 1);
  return number;
}
double area(std::size_t width, std::size_t height) { return double(width) * double(height); }

Still png(std::string_view file) {
  std::string kept(file.substr(0, 8));
  for (std::size_t at = 8, size; at + 8 <= file.size(); at += size) {
    // The data stands between 4 bytes of length, 4 of name and 4 of checksum. Even an empty chunk
    // moves the walk on by 12 bytes.
    size = 12 + big(file, at, 4);
    const std::string_view name = file.substr(at + 4, 4);
    // IHDR is kept only as the first chunk, so no later one can contradict the size read below.
    // The further frames of an animation and the compressed texts have other names and drop out.
    if (at == 8 ? name == "IHDR" : name == "PLTE" || name == "tRNS" || name == "IDAT" || name == "IEND")
      kept += file.substr(at, size);
  }
  return StillPicture{"png", area(big(file, 16, 4), big(file, 20, 4)), std::move(kept)};
}

/// A scan may have only a few bytes, but decoding it takes as long as a whole picture.
Still jpeg(std::string_view file) {
  constexpr int kMostScans = 32;  // encoders write about ten
  constexpr std::size_t kScan = 0xDA, kEnd = 0xD9;
  double pixels = 0;
  int scans = 0;
  std::size_t at = 2;
  while ((at = file.find('\xFF', at)) != file.npos) {
    const std::size_t marker = big(file, ++at, 1);
    if (marker == kEnd) break;
    if (marker < 0xC0 || marker == 0xFF || (marker >= 0xD0 && marker <= 0xD8)) continue;  // these have no length
    if (marker == kScan && ++scans > kMostScans) return std::nullopt;
    const bool isFrame = marker <= 0xCF && marker != 0xC4 && marker != 0xCC;
    // After the marker come 2 bytes of length and 1 of sample depth, then the height and the
    // width.
    if (isFrame) pixels = std::max(pixels, area(big(file, at + 4, 2), big(file, at + 6, 2)));
    // The length counts its own two bytes but not the marker: with 17, the next one is looked for
    // at + 18. After the header of a scan, the search runs through its data, where FF is followed
    // by 00 or a restart marker, both skipped above.
    at += 1 + big(file, at + 1, 2);
  }
  return StillPicture{"jpeg", pixels, std::string(file.substr(0, at == file.npos ? at : at + 1))};
}

Still gif(std::string_view file) {
  // The highest bit says that there is a palette, the lowest three how large it is: 7 gives 6 << 7
  // = 768 bytes, three for each of 256 colours.
  const auto palette = [&](std::size_t flags) { return big(file, flags, 1) & 0x80 ? 6u << (file[flags] & 7) : 0; };
  const auto afterBlocks = [&](std::size_t at) {
    while (const std::size_t size = big(file, at, 1)) at += 1 + size;
    return at + 1;
  };
  const auto areaAt = [&](std::size_t at) { return area(little(file, at, 2), little(file, at + 2, 2)); };
  std::size_t at = 13 + palette(10);
  while (big(file, at, 1) == '!') at = afterBlocks(at + 2);
  if (big(file, at, 1) != ',') return std::nullopt;
  // The frame's header takes 10 bytes. Its palette and one byte for the code size come before the
  // blocks.
  const std::size_t end = afterBlocks(at + 11 + palette(at + 9));
  return StillPicture{"gif", std::max(areaAt(6), areaAt(at + 5)), std::string(file.substr(0, end)) + ';'};
}

Still webp(std::string_view file) {
  double pixels = 0;
  for (std::size_t at = 12; at + 8 <= file.size();) {
    const std::string_view name = file.substr(at, 4);
    const std::size_t content = at + 8, size = little(file, at + 4, 4);
    const auto bits = [&](std::size_t first, std::size_t count) {
      // bits(22, 14) reads four bytes from the third one on and drops the lowest 6 bits. The shift
      // and the count together must not exceed 32.
      return little(file, content + first / 8, 4) >> first % 8 & ((1u << count) - 1);
    };
    if (name == "VP8X") pixels = std::max(pixels, area(bits(32, 24) + 1, bits(56, 24) + 1));
    if (name == "VP8L") pixels = std::max(pixels, area(bits(8, 14) + 1, bits(22, 14) + 1));
    if (name == "VP8 ") pixels = std::max(pixels, area(bits(48, 14), bits(64, 14)));
    at = content + (name == "ANMF" ? 16 : size + size % 2);  // a frame has its picture inside
    if (name != "VP8L" && name != "VP8 ") continue;
    std::string kept(file.substr(0, at));
    // The size in the RIFF header counts the file without its first 8 bytes, so it has to be
    // written anew for the shorter file.
    for (std::size_t i = 0; i < 4; ++i) kept[4 + i] = char((kept.size() - 8) >> 8 * i);
    return StillPicture{"webp", pixels, std::move(kept)};
  }
  return std::nullopt;
}

Still bmp(std::string_view file) {
  if (little(file, 14, 4) < 40) return std::nullopt;  // an older header, which has the size elsewhere
  // A negative height means that the rows start at the top. It becomes a double first, as the
  // lowest 32-bit number has no positive counterpart.
  const auto side = [&](std::size_t at) { return std::abs(double(std::int32_t(little(file, at, 4)))); };
  return StillPicture{"bmp", side(18) * side(22), std::string(file)};
}

}  // namespace

Still stillPictureIn(std::string_view file) {
  if (file.starts_with("\x89PNG\r\n\x1A\n")) return png(file);
  if (file.starts_with("\xFF\xD8\xFF")) return jpeg(file);
  if (file.starts_with("GIF8")) return gif(file);
  if (file.starts_with("RIFF") && file.size() > 12 && file.substr(8, 4) == "WEBP") return webp(file);
  if (file.starts_with("BM")) return bmp(file);
  return std::nullopt;
}

}  // namespace app
