// Looks into a recorded file with ffprobe and ffmpeg, as a player would.
#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <vector>

namespace recorded {

template <class T = char>
std::vector<T> output(const std::string& command) {
  std::vector<T> all;
  FILE* pipe = popen((command + " 2>/dev/null").c_str(), "r");
  T block[4096];
  while (const size_t count = fread(block, sizeof(T), 4096, pipe)) {
    all.insert(all.end(), block, block + count);
  }
  pclose(pipe);
  return all;
}

/// One value of ffprobe's: ("v:0", "stream=codec_name") gives "h264".
inline std::string probe(const std::string& path, const std::string& stream,
                         const std::string& entry) {
  const auto text = output("ffprobe -v error -select_streams " + stream + " -show_entries " +
                           entry + " -of default=noprint_wrappers=1:nokey=1 '" + path + "'");
  return std::string(text.begin(), std::find(text.begin(), text.end(), '\n'));
}

/// The colour in the middle of every picture: R, G, B.
struct Colour {
  uint8_t r, g, b;
};
inline std::vector<Colour> middles(const std::string& path, int x = 640, int y = 360) {
  return output<Colour>("ffmpeg -v error -i '" + path + "' -an -vf crop=2:2:" + std::to_string(x) +
                        ":" + std::to_string(y) +
                        ",scale=1:1 -fps_mode passthrough -f rawvideo -pix_fmt rgb24 -");
}

inline std::vector<int16_t> sound(const std::string& path) {
  return output<int16_t>("ffmpeg -v error -i '" + path + "' -vn -ac 1 -ar 48000 -f s16le -");
}

}  // namespace recorded
