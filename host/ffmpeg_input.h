// The pipe through which ffmpeg gets what it is to write.
#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string>

namespace zunaro::localrec {

/// Uncompressed pictures and sound in one stream, each with its time: so neither has to wait for the
/// other, and pictures can be left out. ffmpeg reads it as Matroska.
class FfmpegInput {
 public:
  using Time = std::chrono::microseconds;

  /// Takes the pipe's writing end, and closes it: only then does ffmpeg know that nothing more comes.
  FfmpegInput(int descriptor, int width, int height, int fps);
  ~FfmpegInput();

  // Both wait until ffmpeg reads; false if it never will.
  bool writePicture(Time time, std::span<const uint8_t> bgra);
  bool writeSound(Time time, std::span<const int16_t> stereo);
  /// Whether ffmpeg has read everything so far.
  bool isRead() const;

 private:
  bool write(char track, Time time, std::span<const std::byte> data);
  bool write(std::span<const std::byte> data);

  const int descriptor_;
};

}  // namespace zunaro::localrec
