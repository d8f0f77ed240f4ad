#include "host/picture_stream.h"

#include <cstdint>
#include <string_view>

namespace zunaro::localrec {
namespace {

std::string number(std::uint64_t value, int bytes = 8) {
  std::string text;
  for (int i = bytes - 1; i >= 0; --i) text += char(value >> 8 * i & 255);
  return text;
}

/// A size may have one to eight bytes; with eight, the first one is 1.
std::string sizeOf(std::uint64_t size) { return number(std::uint64_t{1} << 56 | size); }

std::string element(std::string_view id, std::string_view content) {
  return std::string(id) + sizeOf(content.size()) + std::string(content);
}

constexpr std::uint64_t kUnknownSize = (std::uint64_t{1} << 56) - 1;  // until the stream ends
constexpr std::string_view kTrack = "\x01";

}  // namespace

std::string startOfPictures(int width, int height, int fps) {
  const std::string size =
      element("\xB0", number(width)) + element("\xBA", number(height)) + element("\x2E\xB5\x24", "BGRA");
  const std::string track = element("\xD7", kTrack) + element("\x73\xC5", kTrack) +
                            element("\x83", "\x01") +  // a video
                            element("\x86", "V_UNCOMPRESSED") +
                            element("\x23\xE3\x83", number(1'000'000'000 / fps)) +  // how long a picture lasts, in ns
                            element("\xE0", size);
  return element("\x1A\x45\xDF\xA3", element("\x42\x82", "matroska")) +             //
         "\x18\x53\x80\x67" + sizeOf(kUnknownSize) +                                // the film
         element("\x15\x49\xA9\x66", element("\x2A\xD7\xB1", number(1'000'000))) +  // times are in ms
         element("\x16\x54\xAE\x6B", element("\xAE", track));
}

std::string headerOfPicture(std::chrono::milliseconds time, std::size_t size) {
  const std::string block =
      "\x81" + number(0, 2) + "\x80";  // the track, the picture's time from now on, and it is whole
  const std::string before = element("\xE7", number(time.count())) + "\xA3" + sizeOf(block.size() + size) + block;
  return "\x1F\x43\xB6\x75" + sizeOf(before.size() + size) + before;
}

}  // namespace zunaro::localrec
