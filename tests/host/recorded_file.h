// For tests of the recorder: looks into its file with ffprobe and ffmpeg, as a player would, and
// finds the ffmpeg that writes it.
#pragma once

#include <signal.h>
#include <time.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "support/temp_folder.h"

namespace recorded {

/// An ffmpeg whose process can be found. `before` is what its shell does first.
class Ffmpeg {
 public:
  explicit Ffmpeg(const std::string& before = "") {
    std::ofstream(path) << "#!/bin/bash\necho $$ >'" << (folder_ / "pid") << "'\n"
                        << before << "\nexec ffmpeg \"$@\"\n";
    std::filesystem::permissions(path, std::filesystem::perms::owner_all);
  }
  /// False if it isn't running.
  bool signal(int number) const { return id() > 0 && kill(id(), number) == 0; }
  /// What it has had of the processors.
  std::chrono::nanoseconds worked() const {
    clockid_t clock;
    timespec time{};
    if (id() > 0 && clock_getcpuclockid(id(), &clock) == 0) clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
  }

 private:
  pid_t id() const {
    pid_t id = 0;
    std::ifstream(folder_ / "pid") >> id;
    return id;
  }
  const TempFolder folder_;

 public:
  const std::string path = folder_ / "ffmpeg";
};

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
inline std::string probe(const std::string& path, const std::string& stream, const std::string& entry) {
  const auto text = output("ffprobe -v error -select_streams " + stream + " -show_entries " + entry +
                           " -of default=noprint_wrappers=1:nokey=1 '" + path + "'");
  return std::string(text.begin(), std::find(text.begin(), text.end(), '\n'));
}

/// The colour in the middle of the picture, fifteen times a second: R, G, B.
struct Colour {
  uint8_t r, g, b;
};
inline std::vector<Colour> middles(const std::string& path, int x = 640, int y = 360) {
  return output<Colour>("ffmpeg -v error -i '" + path + "' -an -vf crop=2:2:" + std::to_string(x) + ":" +
                        std::to_string(y) + ",scale=1:1 -r 15 -f rawvideo -pix_fmt rgb24 -");
}

inline std::vector<int16_t> sound(const std::string& path) {
  return output<int16_t>("ffmpeg -v error -i '" + path + "' -vn -ac 1 -ar 48000 -f s16le -");
}

}  // namespace recorded
