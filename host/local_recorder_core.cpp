#include "host/local_recorder_core.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <filesystem>
#include <ranges>

#include "host/mp4_duration.h"
#include "host/picture_stream.h"

namespace zunaro::localrec {
namespace {

constexpr int kSampleRate = media::kSampleRate;
constexpr int kChunk = kSampleRate / 25;
/// An AAC track begins with so many samples of silence of the encoder's own; this much of the
/// recording's beginning makes room for them.
constexpr int kEncoderDelay = 1024;

int64_t samplesOf(microseconds time) { return time.count() * kSampleRate / 1000000; }
microseconds timeOf(int64_t samples) { return microseconds(samples * 1000000 / kSampleRate); }

/// The writing end, which belongs to one writer and closes with it: only then does ffmpeg know that
/// nothing more comes.
class Pipe {
 public:
  explicit Pipe(int descriptor) : descriptor_(descriptor) {}
  ~Pipe() { close(descriptor_); }

  bool write(const void* data, size_t size) const {
    const char* at = static_cast<const char*>(data);
    while (size > 0) {
      const ssize_t written = ::write(descriptor_, at, size);
      if (written < 0 && errno == EINTR) continue;
      if (written < 0) return false;
      at += written;
      size -= written;
    }
    return true;
  }

 private:
  const int descriptor_;
};

/// A writer whose reader is gone shall hear it from write(), not be ended by a signal.
void blockBrokenPipeSignal() {
  sigset_t set;
  sigemptyset(&set);
  sigaddset(&set, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &set, nullptr);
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

app::Task<std::string> findEncoder(std::string ffmpeg, std::chrono::milliseconds limit) {
  const std::shared_ptr<GCancellable> waiting(g_cancellable_new(), g_object_unref);
  app::Timer timer;
  timer.start(limit, [waiting] { g_cancellable_cancel(waiting.get()); });
  co_return co_await app::inBackground([ffmpeg, waiting]() -> std::string {
    GSubprocess* child =
        g_subprocess_new(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDOUT_PIPE | G_SUBPROCESS_FLAGS_STDERR_SILENCE), nullptr,
                         ffmpeg.c_str(), "-hide_banner", "-encoders", nullptr);
    if (!child) return "";
    char* text = nullptr;
    g_subprocess_communicate_utf8(child, nullptr, waiting.get(), &text, nullptr, nullptr);
    g_subprocess_force_exit(child);
    g_object_unref(child);
    if (!text) return "";
    const std::string encoders = text;
    g_free(text);
    return encoders.contains(" libopenh264 ") ? "libopenh264" : "libx264";
  });
}

std::vector<std::string> ffmpegArgs(const Settings& settings) {
  std::vector<std::string> all = {settings.ffmpegPath};
  const auto add = [&](const auto&... arguments) { (all.emplace_back(arguments), ...); };
  add("-hide_banner", "-nostdin", "-loglevel", "warning", "-y");
  add("-f", "matroska", "-i", "pipe:0");
  // Without these ffmpeg first reads a second of sound before it looks at a picture.
  add("-probesize", "32", "-thread_queue_size", "1024");
  add("-f", "s16le", "-ar", std::to_string(kSampleRate), "-ac", "2", "-i", "pipe:3");
  add("-map", "0:v", "-map", "1:a", "-fps_mode", "vfr");  // a picture that lasts longer isn't encoded again and again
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
  int video[2], audio[2];
  if (pipe2(video, O_CLOEXEC) != 0) {
    error = std::string("pipe: ") + std::strerror(errno);
    return false;
  }
  if (pipe2(audio, O_CLOEXEC) != 0) {
    error = std::string("pipe: ") + std::strerror(errno);
    close(video[0]);
    close(video[1]);
    return false;
  }
  fcntl(video[1], F_SETPIPE_SZ, 1 << 20);  // a picture has 3.7 MB: fewer switches between us

  GSubprocessLauncher* launcher =
      g_subprocess_launcher_new(GSubprocessFlags(G_SUBPROCESS_FLAGS_STDOUT_SILENCE | G_SUBPROCESS_FLAGS_STDERR_PIPE));
  g_subprocess_launcher_take_stdin_fd(launcher, video[0]);
  g_subprocess_launcher_take_fd(launcher, audio[0], 3);
  std::vector<const char*> arguments;
  const auto texts = ffmpegArgs(settings);
  for (const auto& text : texts) arguments.push_back(text.c_str());
  arguments.push_back(nullptr);
  GError* failure = nullptr;
  child_ = g_subprocess_launcher_spawnv(launcher, arguments.data(), &failure);
  g_object_unref(launcher);  // and with it our copies of ffmpeg's ends
  if (!child_) {
    error = failure->message;
    g_error_free(failure);
    close(video[1]);
    close(audio[1]);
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
  video_ = std::thread([this, pipe = video[1]] { videoLoop(pipe); });
  audio_ = std::thread([this, pipe = audio[1]] { audioLoop(pipe); });
  watch_ = std::thread([this] { watchLoop(); });
  open_ = true;
  log_("recording " + std::to_string(settings.width) + "x" + std::to_string(settings.height) + "@" +
       std::to_string(settings.fps) + " via " + settings.ffmpegPath + " -> " + settings.outputPath);
  return true;
}

// Picture number n stands for the time from n to n + 1 and shows what there is in the middle of it.
// Where ffmpeg keeps us waiting some are left out, and the one before them lasts longer.
void Recorder::videoLoop(int descriptor) {
  blockBrokenPipeSignal();
  const Pipe pipe(descriptor);
  const std::string start = startOfPictures(settings_.width, settings_.height, settings_.fps);
  if (!pipe.write(start.data(), start.size())) return log_("video pipe closed");

  Composer composer(settings_.width, settings_.height);
  const auto middle = [&](int64_t n) { return microseconds((2 * n + 1) * 1000000 / (2 * settings_.fps)); };
  const auto latest = [&] { return (2 * time_.now().count() * settings_.fps / 1000000 - 1) / 2; };
  const auto write = [&](int64_t n, const std::vector<uint8_t>& picture) {
    const std::string header = headerOfPicture(std::chrono::milliseconds(n * 1000 / settings_.fps), picture.size());
    framesWritten_ = n + 1;
    return pipe.write(header.data(), header.size()) && pipe.write(picture.data(), picture.size());
  };
  // ffmpeg takes its time to start. A picture from now would be old by then, and is still empty.
  int unread = 1;
  for (int64_t n = 0; unread > 0 && time_.waitUntil(middle(n)); ++n) ioctl(descriptor, FIONREAD, &unread);
  for (int64_t next = 0; time_.waitUntil(middle(next)); ++next) {
    if (next > 0) next = std::max(next, latest());
    if (!write(next, composer.compose(*scene_.load()))) return log_("video pipe closed");
  }
}

void Recorder::audioLoop(int descriptor) {
  blockBrokenPipeSignal();
  const Pipe pipe(descriptor);
  std::array<int32_t, kChunk> mix;
  std::array<int16_t, 2 * kChunk> stereo;
  int64_t written = kEncoderDelay;
  const auto write = [&](int count) {
    mixChunk(*scene_.load(), written, std::span(mix).first(count), stereo);
    written += count;
    return pipe.write(stereo.data(), count * 2 * sizeof(int16_t));
  };
  const auto isLate = [&] {
    const auto scene = scene_.load();
    const int64_t now = samplesOf(time_.now());
    bool late = false;
    for (const auto& source : scene->audio) late |= source->isLate(written + kChunk, now);
    return late;
  };
  microseconds nextLook{0};
  while (time_.waitUntil(std::max(timeOf(written + kChunk + kPatience), nextLook))) {
    if (isLate()) {
      nextLook = time_.now() + timeOf(kChunk);
    } else if (!write(kChunk)) {
      return log_("audio pipe closed");
    }
  }
  for (const int64_t end = samplesOf(time_.now()); written < end;) {
    if (!write(std::min<int64_t>(kChunk, end - written))) return log_("audio pipe closed");
  }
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
  video_.join();
  audio_.join();
  watch_.join();
  const int status = g_subprocess_get_if_exited(child_) ? g_subprocess_get_exit_status(child_) : -1;
  g_clear_object(&child_);
  ended_ = nullptr;
  open_ = false;
  scene_.store({});  // nobody from this meeting may show up in the next file
  log_("ffmpeg exited with " + std::to_string(status));
  const std::string& path = settings_.outputPath;
  if (isEmptyMp4(path)) {
    unlink(path.c_str());
  } else if (!stampMp4Duration(path, duration().count() / 1000.)) {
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
