// Turns the meeting into an MP4 file: draws and mixes it as time goes by, and hands both to ffmpeg,
// a program of its own.
#pragma once

#include <gio/gio.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "host/local_recording_scene.h"
#include "toolkit/async/task.h"

namespace zunaro::localrec {

using std::chrono::microseconds;
using Clock = std::chrono::steady_clock;

/// The time that a recording has run, without its pauses. Pictures and sound both follow it, so
/// they can't drift apart. Any thread.
class RecordedTime {
 public:
  void start();
  void pause();
  void resume();
  /// It stands still for good, and nobody waits any more.
  void end();

  microseconds now() const;
  /// The recorded time of something that arrives now; nothing during a pause.
  std::optional<microseconds> arrival() const;
  /// False if the recording ended before that time.
  bool waitUntil(microseconds time);

 private:
  microseconds nowLocked() const;

  mutable std::mutex mutex_;
  std::condition_variable changed_;
  microseconds before_{0};                  // up to the last pause
  std::optional<Clock::time_point> since_;  // the last start or resume; none during a pause
  bool ended_ = true;
};

struct Settings {
  int width = 1280, height = 720, fps = 15;
  int videoBitrate = 2500000, audioBitrate = 128000;
  std::string ffmpegPath, outputPath;
  std::string codec = "libx264";
};

/// The ffmpeg beside the program, of QARN_FFMPEG or in PATH; empty if there is none.
std::string findFfmpeg();
/// The H.264 encoder that this ffmpeg has; empty if it doesn't run, or doesn't answer in time. A busy machine, or one
/// that has just been started, may take seconds to load it.
app::Future<std::string> findEncoder(std::string ffmpeg, std::chrono::milliseconds limit = std::chrono::seconds(20));
std::vector<std::string> ffmpegArgs(const Settings& settings);

/// Makes one recording after the other. Any thread: somebody who stops it while another does waits for the same end.
class Recorder {
 public:
  using Log = std::function<void(const std::string&)>;
  explicit Recorder(Log log) : log_(std::move(log)) {}
  /// Finishes the file.
  ~Recorder() { stop(std::chrono::seconds(5)); }

  /// False if nothing was started; `error` says why. `ended` is called, on a thread of the
  /// recorder's own, when ffmpeg ends though nobody asked it to: a full disk, for example. The file
  /// has what was written until then; stop() is due.
  bool start(const Settings& settings, std::function<void()> ended, std::string& error);
  void pause() { time_.pause(); }
  void resume() { time_.resume(); }
  /// Finishes the file and waits for that, at most for `limit`, which also holds for whoever waits
  /// already. What is written by then stays, and says how long it is. A file without a picture is deleted. Gives
  /// ffmpeg's exit status: 0 for success, -1 if it was killed or nothing was recording.
  int stop(std::chrono::seconds limit = std::chrono::seconds(20));
  /// Ends at once and deletes the file.
  void abort();

  bool open() const { return open_; }
  /// The length of the file so far, and of the last one after its end.
  std::chrono::milliseconds duration() const;

  void setScene(std::shared_ptr<const Scene> scene) { scene_ = std::move(scene); }
  /// Gives a source sound that has just arrived. During a pause it is dropped.
  void push(AudioSource& source, const media::Piece& piece) const;

 private:
  void writeLoop(int descriptor);
  void watchLoop();
  int finish();

  const Log log_;
  std::mutex control_;  // held while a recording starts or ends
  std::function<void()> ended_;
  Settings settings_;
  RecordedTime time_;
  std::atomic<std::shared_ptr<const Scene>> scene_;
  std::atomic<int64_t> framesWritten_ = 0;

  std::atomic<bool> open_ = false;
  GSubprocess* child_ = nullptr;
  std::thread write_, watch_;
  std::mutex exitMutex_;
  std::condition_variable exited_;
  // Under the mutex:
  bool running_ = false, stopping_ = false;  // the child
  Clock::time_point killAt_;
};

}  // namespace zunaro::localrec
