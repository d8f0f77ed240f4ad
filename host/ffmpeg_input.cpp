/*
 * Writes a Matroska stream into a pipe, its elements put together by hand as strings of id, size
 * and content. The constructor sends the header with one picture track and one sound track; after
 * that each piece follows as a cluster with its own time. Everything ends in one loop that blocks
 * until the pipe has taken all bytes. A cluster takes two writes, so calls must not overlap.
 */
#include "host/ffmpeg_input.h"

#include <signal.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <bit>
#include <cerrno>
#include <string_view>

#include "media/tracks.h"

namespace zunaro::localrec {
namespace {

constexpr char kPictures = 1, kSound = 2;  // the tracks' numbers, and their types too

std::string number(uint64_t value, int bytes = 8) {
  std::string text;
  // Highest byte first, as Matroska wants it: number(258, 2) gives the bytes 1 and 2.
  for (int i = bytes - 1; i >= 0; --i) text += char(value >> 8 * i & 255);
  return text;
}

/// A size may have one to eight bytes. With eight, the first one is 1.
std::string sizeOf(uint64_t size) { return number(uint64_t{1} << 56 | size); }
// With all 56 bits set, the size means "unknown" in Matroska: the length of a live stream can't be
// told in advance.
constexpr uint64_t kUntilTheEnd = (uint64_t{1} << 56) - 1;

std::string element(std::string_view id, std::string_view content) {
  return std::string(id) + sizeOf(content.size()) + std::string(content);
}

std::string track(char type, std::string_view codec, const std::string& more) {
  const std::string number(1, type);
  return element("\xAE", element("\xD7", number) + element("\x73\xC5", number) + element("\x83", number) +
                             element("\x86", codec) + more);
}

std::string startOfStream(int width, int height, int fps) {
  const std::string picture =
      element("\xB0", number(width)) + element("\xBA", number(height)) + element("\x2E\xB5\x24", "BGRA");
  // The sample rate is a floating-point element, so the bits of the double are written, not a
  // whole number.
  const std::string sound = element("\xB5", number(std::bit_cast<uint64_t>(double(media::kSampleRate)))) +
                            element("\x9F", number(2)) + element("\x62\x64", number(16));
  // Whole nanoseconds: 30 pictures a second give 33,333,333. `fps` must not be 0.
  const std::string nanosecondsEach = element("\x23\xE3\x83", number(1'000'000'000 / fps));
  return element("\x1A\x45\xDF\xA3", element("\x42\x82", "matroska")) +             //
         "\x18\x53\x80\x67" + sizeOf(kUntilTheEnd) +                                //
         element("\x15\x49\xA9\x66", element("\x2A\xD7\xB1", number(1'000'000))) +  // times are in ms
         element("\x16\x54\xAE\x6B", track(kPictures, "V_UNCOMPRESSED", nanosecondsEach + element("\xE0", picture)) +
                                         track(kSound, "A_PCM/INT/LIT", element("\xE1", sound)));
}

/// A writer whose reader is gone shall hear it from write(), not be ended by a signal.
void blockBrokenPipeSignal() {
  // The mask belongs to the calling thread, so the object must be created on the thread that
  // writes, or on one that starts it later.
  sigset_t set;
  sigemptyset(&set);
  sigaddset(&set, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &set, nullptr);
}

}  // namespace

FfmpegInput::FfmpegInput(int descriptor, int width, int height, int fps) : descriptor_(descriptor) {
  blockBrokenPipeSignal();
  const std::string start = startOfStream(width, height, fps);
  write(std::as_bytes(std::span(start)));
}

FfmpegInput::~FfmpegInput() { close(descriptor_); }

bool FfmpegInput::writePicture(Time time, std::span<const uint8_t> bgra) {
  return write(kPictures, time, std::as_bytes(bgra));
}

bool FfmpegInput::writeSound(Time time, std::span<const int16_t> stereo) {
  return write(kSound, time, std::as_bytes(stereo));
}

bool FfmpegInput::isRead() const {
  // Counts the bytes still in the pipe. If the question itself fails, the answer is false.
  int waiting = 0;
  return ioctl(descriptor_, FIONREAD, &waiting) == 0 && waiting == 0;
}

// A cluster for each piece: its time, and one block.
bool FfmpegInput::write(char track, Time time, std::span<const std::byte> data) {
  // The stream counts in milliseconds: 66,666 µs become 67.
  const auto milliseconds = std::chrono::round<std::chrono::milliseconds>(time).count();
  const std::string block = char(0x80 | track) + number(0, 2) + "\x80";  // 0 ms after its cluster; needs no other block
  // The sizes include `data`, which is not in these strings but written after them. That spares a
  // copy of each picture.
  const std::string start = element("\xE7", number(milliseconds)) + "\xA3" + sizeOf(block.size() + data.size()) + block;
  const std::string header = "\x1F\x43\xB6\x75" + sizeOf(start.size() + data.size()) + start;
  return write(std::as_bytes(std::span(header))) && write(data);
}

bool FfmpegInput::write(std::span<const std::byte> data) {
  while (!data.empty()) {
    // The pipe may take only a part; the loop goes on with the rest. An interrupted call has
    // written nothing and is repeated.
    const ssize_t written = ::write(descriptor_, data.data(), data.size());
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) return false;
    data = data.subspan(written);
  }
  return true;
}

}  // namespace zunaro::localrec
