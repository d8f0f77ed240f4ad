#include "host/local_recorder_core.h"

#include <fcntl.h>
#include <gio/gunixinputstream.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <ranges>

#include "host/ffmpeg_input.h"
#include "host/mp4_duration.h"

namespace zunaro::localrec {
namespace {

constexpr int kSampleRate = media::kSampleRate;
constexpr int kChunk = kSampleRate / 25;
/// An AAC track begins with this many samples of silence that the encoder adds. To make room for them, as much is left
/// out at the beginning of the recording.
constexpr int kEncoderDelay = 1024;

int64_t samplesOf(microseconds time) { return time.count() * kSampleRate / 1000000; }
microseconds timeOf(int64_t samples) { return microseconds(samples * 1000000 / kSampleRate); }

/// Reads everything up to the end; nothing if that takes longer than `limit`. For threads other than the main one:
/// there, GLib's own way to wait for a program's output with a time limit hangs now and then, or destroys memory.
std::string readWithin(std::chrono::milliseconds limit, GUnixInputStream* from) {
  pollfd pipe{g_unix_input_stream_get_fd(from), POLLIN, 0};
  std::string text;
  for (const auto end = Clock::now() + limit; Clock::now() < end;) {
    if (poll(&pipe, 1, std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count()) <= 0) continue;
    char piece[4096];
    const ssize_t size = read(pipe.fd, piece, sizeof piece);
    if (size <= 0) return text;
    text.append(piece, size);
  }
  return "";
}

}  // namespace

void RecordedTime::start() {
  const std::lock_guard lock(mutex_);
  before_ = microseconds(0);
  since_ = Clock::now();
  ended_ = false;
}

void RecordedTime::pause() {
  const std::lock_guard lock(mutex_);
  before_ = nowLocked();
  since_.reset();
}

void RecordedTime::resume() {
  const std::lock_guard lock(mutex_);
  if (ended_ || since_) return;
  since_ = Clock::now();
  changed_.notify_all();
}

void RecordedTime::end() {
  const std::lock_guard lock(mutex_);
  before_ = nowLocked();
  since_.reset();
  ended_ = true;
  changed_.notify_all();
}

microseconds RecordedTime::nowLocked() const {
  if (!since_) return before_;
  return before_ + std::chrono::duration_cast<microseconds>(Clock::now() - *since_);
}

microseconds RecordedTime::now() const {
  const std::lock_guard lock(mutex_);
  return nowLocked();
}

std::optional<microseconds> RecordedTime::arrival() const {
  const std::lock_guard lock(mutex_);
  // What comes in the first 10 ms was still heard in the pause.
  if (!since_ || (before_.count() > 0 && Clock::now() - *since_ < std::chrono::milliseconds(10))) {
    return std::nullopt;
  }
  return nowLocked();
}

bool RecordedTime::waitUntil(microseconds time) {
  std::unique_lock lock(mutex_);
  while (nowLocked() < time) {
    if (ended_) return false;
    if (since_) {
      changed_.wait_until(lock, *since_ + (time - before_));
    } else {
      changed_.wait(lock);
    }
  }
  return true;
}

std::string findFfmpeg() {
  std::vector<std::string> candidates;
  std::error_code error;
  const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
  if (!error) candidates.push_back(program.parent_path() / "lib/ffmpeg");
  if (const char* chosen = std::getenv("QARN_FFMPEG")) candidates.push_back(chosen);
  if (const char* path = std::getenv("PATH")) {
    for (const auto part : std::views::split(std::string_view(path), ':')) {
      if (!part.empty()) candidates.push_back(std::string(std::string_view(part)) + "/ffmpeg");
    }
  }
  for (const auto& candidate : candidates) {
    if (access(candidate.c_str(), X_OK) == 0) return candidate;
  }
  return "";
}

app::Future<std::string> findEncoder(std::string ffmpeg, std::chrono::milliseconds limit) {
  return app::inBackground([ffmpeg, limit]() -> std::string {
    GSubprocess* child =
        g_subprocess_new(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDOUT_PIPE | G_SUBPROCESS_FLAGS_STDERR_SILENCE), nullptr,
                         ffmpeg.c_str(), "-hide_banner", "-encoders", nullptr);
    if (!child) return "";
    const std::string encoders = readWithin(limit, G_UNIX_INPUT_STREAM(g_subprocess_get_stdout_pipe(child)));
    g_subprocess_force_exit(child);
    g_object_unref(child);
    if (encoders.empty()) return "";
    return encoders.contains(" libopenh264 ") ? "libopenh264" : "libx264";
  });
}

std::vector<std::string> ffmpegArgs(const Settings& settings) {
  std::vector<std::string> all = {settings.ffmpegPath};
  const auto add = [&](const auto&... arguments) { (all.emplace_back(arguments), ...); };
  add("-hide_banner", "-nostdin", "-loglevel", "warning", "-y");
  add("-f", "matroska", "-i", "pipe:0", "-map", "0:v", "-map", "0:a");
  add("-fps_mode", "vfr");  // a picture that lasts longer isn't encoded again and again
  // HD colours, and the file says so.
  add("-vf", "scale=out_color_matrix=bt709:out_range=tv", "-colorspace", "bt709", "-color_primaries", "bt709",
      "-color_trc", "bt709");
  add("-c:v", settings.codec, "-b:v", std::to_string(settings.videoBitrate), "-pix_fmt", "yuv420p", "-g",
      std::to_string(2 * settings.fps));
  if (settings.codec == "libopenh264") {
    add("-rc_mode", "bitrate", "-allow_skip_frames", "1");
  } else {
    // It holds no picture back, or the file would end seconds before ffmpeg does.
    // Two threads are enough; more would cut the pictures into smaller slices, which costs more.
    add("-preset", "veryfast", "-tune", "zerolatency", "-bf", "0", "-threads", "2");
  }
  add("-c:a", "aac", "-b:a", std::to_string(settings.audioBitrate));
  // Whatever happens, the file plays up to the last second.
  add("-movflags", "frag_keyframe+empty_moov+default_base_moof", "-frag_duration", "500000", "-flush_packets", "1");
  add("-f", "mp4", settings.outputPath);
  return all;
}

bool Recorder::start(const Settings& settings, std::function<void()> ended, std::string& error) {
  const std::lock_guard control(control_);
  if (child_) {
    error = "already recording";
    return false;
  }
  int input[2];
  if (pipe2(input, O_CLOEXEC) != 0) {
    error = std::string("pipe: ") + std::strerror(errno);
    return false;
  }
  fcntl(input[1], F_SETPIPE_SZ, 1 << 20);  // a picture has 3.7 MB: fewer switches between us

  GSubprocessLauncher* launcher =
      g_subprocess_launcher_new(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDOUT_SILENCE | G_SUBPROCESS_FLAGS_STDERR_PIPE));
  g_subprocess_launcher_take_stdin_fd(launcher, input[0]);
  std::vector<const char*> arguments;
  const auto texts = ffmpegArgs(settings);
  for (const auto& text : texts) arguments.push_back(text.c_str());
  arguments.push_back(nullptr);
  GError* failure = nullptr;
  child_ = g_subprocess_launcher_spawnv(launcher, arguments.data(), &failure);
  g_object_unref(launcher);  // and with it our copy of ffmpeg's end
  if (!child_) {
    error = failure->message;
    g_error_free(failure);
    close(input[1]);
    return false;
  }

  ended_ = std::move(ended);
  settings_ = settings;
  settings_.fps = std::max(settings.fps, 1);
  scene_ = std::make_shared<Scene>();
  framesWritten_ = 0;
  {
    const std::lock_guard lock(exitMutex_);
    running_ = true;
    stopping_ = false;
    killAt_ = Clock::time_point::max();
  }
  time_.start();
  write_ = std::thread([this, pipe = input[1]] { writeLoop(pipe); });
  watch_ = std::thread([this] { watchLoop(); });
  open_ = true;
  log_("recording " + std::to_string(settings.width) + "x" + std::to_string(settings.height) + "@" +
       std::to_string(settings.fps) + " via " + settings.ffmpegPath + " -> " + settings.outputPath);
  return true;
}

void Recorder::writeLoop(int descriptor) {
  FfmpegInput input(descriptor, settings_.width, settings_.height, settings_.fps);
  Composer composer(settings_.width, settings_.height);

  // Picture number n stands for the time from n to n + 1 and shows what there is in the middle of it.
  // Where ffmpeg keeps us waiting some are left out, and the one before them lasts longer.
  int64_t picture = 0;
  const auto middle = [&](int64_t n) { return microseconds((2 * n + 1) * 1000000 / (2 * settings_.fps)); };
  const auto writePicture = [&] {
    const int64_t latest = (2 * time_.now().count() * settings_.fps / 1000000 - 1) / 2;
    if (picture > 0) picture = std::max(picture, latest);
    const microseconds time(picture * 1000000 / settings_.fps);
    framesWritten_ = ++picture;
    return input.writePicture(time, composer.compose(*scene_.load()));
  };

  std::array<int32_t, kChunk> mix;
  std::array<int16_t, 2 * kChunk> stereo;
  int64_t sample = kEncoderDelay;
  const auto writeSound = [&](int count) {
    mixChunk(*scene_.load(), sample, std::span(mix).first(count), stereo);
    const microseconds time = timeOf(sample - kEncoderDelay);
    sample += count;
    return input.writeSound(time, std::span(stereo).first(2 * count));
  };
  microseconds nextLook{0};  // for late sound
  const auto soundIsDue = [&] { return std::max(timeOf(sample + kChunk + kPatience), nextLook); };
  const auto isLate = [&] {
    const auto scene = scene_.load();
    const int64_t now = samplesOf(time_.now());
    bool late = false;
    for (const auto& source : scene->audio) late |= source->isLate(sample + kChunk, now);
    return late;
  };

  // ffmpeg takes its time to start. A picture from now would be old by then, and is still empty.
  for (int64_t n = 0; !input.isRead() && time_.waitUntil(middle(n)); ++n) {
  }
  bool open = true;
  while (open && time_.waitUntil(std::min(middle(picture), soundIsDue()))) {
    if (time_.now() < soundIsDue())
      open = writePicture();
    else if (isLate())
      nextLook = time_.now() + timeOf(kChunk);
    else
      open = writeSound(kChunk);
  }
  for (const int64_t end = samplesOf(time_.now()); open && sample < end;)
    open = writeSound(std::min<int64_t>(kChunk, end - sample));
  if (!open) log_("ffmpeg reads no more");
}

void Recorder::watchLoop() {
  GDataInputStream* lines = g_data_input_stream_new(g_subprocess_get_stderr_pipe(child_));
  while (char* line = g_data_input_stream_read_line(lines, nullptr, nullptr, nullptr)) {
    if (*line) log_(std::string("ffmpeg: ") + line);
    g_free(line);
  }
  g_object_unref(lines);
  g_subprocess_wait(child_, nullptr, nullptr);

  bool asked;
  {
    const std::lock_guard lock(exitMutex_);
    running_ = false;
    asked = stopping_;
    exited_.notify_all();
  }
  if (!asked) {
    time_.end();
    ended_();
  }
}

int Recorder::finish() {
  write_.join();
  watch_.join();
  const int status = g_subprocess_get_if_exited(child_) ? g_subprocess_get_exit_status(child_) : -1;
  g_clear_object(&child_);
  ended_ = nullptr;
  open_ = false;
  scene_.store({});  // nobody from this meeting may show up in the next file
  log_("ffmpeg exited with " + std::to_string(status));
  const std::string& path = settings_.outputPath;
  dropHalfMp4Header(path);
  if (isEmptyMp4(path)) {
    unlink(path.c_str());
  } else if (std::filesystem::exists(path) && !stampMp4Duration(path, duration().count() / 1000.)) {
    log_(path + " does not say how long it is");
  }
  return status;
}

int Recorder::stop(std::chrono::seconds limit) {
  const auto latest = Clock::now() + limit;
  const auto hurry = [&] {
    const std::lock_guard lock(exitMutex_);
    killAt_ = std::min(killAt_, latest);
    exited_.notify_all();
  };
  hurry();  // perhaps somebody is waiting for ffmpeg already
  const std::lock_guard control(control_);
  if (!child_) return -1;
  hurry();
  std::unique_lock lock(exitMutex_);
  stopping_ = true;
  time_.end();
  while (running_ && Clock::now() < killAt_) exited_.wait_until(lock, killAt_);
  if (running_) {
    log_("ffmpeg does not end: killed");
    g_subprocess_force_exit(child_);
  }
  lock.unlock();
  return finish();
}

void Recorder::abort() {
  const std::lock_guard control(control_);
  if (!child_) return;
  {
    const std::lock_guard lock(exitMutex_);
    stopping_ = true;
  }
  g_subprocess_force_exit(child_);  // first: a writer may be waiting for ffmpeg to read
  time_.end();
  finish();
  unlink(settings_.outputPath.c_str());
}

void Recorder::push(AudioSource& source, const media::Piece& piece) const {
  if (const auto now = time_.arrival()) source.push(piece, samplesOf(*now));
}

std::chrono::milliseconds Recorder::duration() const {
  return std::chrono::milliseconds(framesWritten_ * 1000 / settings_.fps);
}

}  // namespace zunaro::localrec
