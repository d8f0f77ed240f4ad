/*
 * Serves the recording calls of the method channel. A recording goes through prepare, which
 * settles ffmpeg, encoder and path, then start and a row of scene updates, and ends by stop, by
 * abort or by itself. Each scene update taps the named tracks into sources that last from one
 * scene to the next, and hands the recorder a new scene that shares them; from then on the taps
 * feed the sources directly. Starting and ending ffmpeg runs in the background, except in the
 * destructor, so members may have changed after a co_await.
 */
#include "host/local_recording.h"

#include <libyuv.h>

#include <filesystem>
#include <set>

#include "toolkit/channel/module.h"

namespace zunaro {
namespace {

using namespace localrec;

/// How long somebody's sound is kept after the scene has dropped them. Their last words come after the news that they
/// are silent, and wait to be mixed, as ffmpeg may be far behind. Sources keep sound for as long.
constexpr std::chrono::seconds kLastWords(10);

// The line is an argument, not the format, so a percent sign in a path or message stays as it is.
void log(const std::string& line) { g_message("[localrec] %s", line.c_str()); }

app::MethodReply refuse(const char* code, std::string message) {
  return std::unexpected(app::MethodError{code, std::move(message)});
}

std::string textOf(const app::Value& map, const char* key) {
  const auto* text = map.get<std::string>(key);
  return text ? *text : "";
}

// A number may be held as int64_t or double. A double loses its fraction, 12.9 becoming 12; a
// missing key or another type gives `otherwise`.
int numberOf(const app::Value& map, const char* key, int otherwise) {
  if (const auto* whole = map.get<int64_t>(key)) return *whole;
  if (const auto* real = map.get<double>(key)) return *real;
  return otherwise;
}

bool isSet(const app::Value& map, const char* key) {
  const auto* flag = map.get<bool>(key);
  return flag && *flag;
}

// Returns a reference, so the empty list is static to outlive the call. A missing list then loops
// zero times.
const app::ValueList& listOf(const app::Value& map, const char* key) {
  static const app::ValueList kNone;
  const auto* list = map.get<app::ValueList>(key);
  return list ? *list : kNone;
}

/// The user's folder for videos, and in it one of the application's own.
std::filesystem::path outputFolder(const std::string& app) {
  // GLib gives null if no such folder is configured for the user, hence the fallback below the
  // home directory.
  const char* videos = g_get_user_special_dir(G_USER_DIRECTORY_VIDEOS);
  const auto folder = videos ? std::filesystem::path(videos) : std::filesystem::path(g_get_home_dir()) / "Videos";
  return app.empty() ? folder : folder / app;
}

app::ValueMap result(const std::string& path, const Recorder& recorder) {
  return {{"path", std::filesystem::exists(path) ? path : ""}, {"durationMs", int64_t{recorder.duration().count()}}};
}

/// The source that a track feeds; null if there is no such track. A track that has come back under
/// its old id is tapped anew.
template <class Taps, class Track, class Tap>
auto sourceOf(const std::string& id, Taps& taps, const std::shared_ptr<Track>& track, Tap tap)
    -> decltype(taps[id].source) {
  // An unknown track makes no entry in the map, and leaves an existing one as it is.
  if (!track) return nullptr;
  auto& tapped = taps[id];
  if (!tapped.source) tapped.source = std::make_shared<typename decltype(tapped.source)::element_type>();
  // The weak pointer tells a new track from the one already tapped under this id. The old tap goes
  // first, so that the two don't feed the source together; the source stays, with the sound it
  // holds.
  if (tapped.track.lock() != track) {
    tapped.tap = {};
    tapped.track = track;
    tapped.tap = tap(tapped.source);
    log("tapping " + id);
  }
  return tapped.source;
}

}  // namespace

LocalRecording::LocalRecording(std::shared_ptr<app::Messenger> messenger)
    : messenger_(std::move(messenger)),
      recorder_(std::make_shared<Recorder>(log)),
      channel_(messenger_->handle("zunaro/local_recording", [this](std::string method, app::Value arguments) {
        return handle(std::move(method), std::move(arguments));
      })) {}

// The taps go first: those for sound hold a plain pointer to the recorder, so none may be left
// when it goes.
LocalRecording::~LocalRecording() {
  forgetMeeting();
  recorder_->stop(std::chrono::seconds(5));  // what was recorded until now is kept
}

// Coroutines here take their parameters by value, as a reference could dangle once they have
// waited. Calls that give nothing back share the null reply at the end.
app::Task<app::MethodReply> LocalRecording::handle(std::string method, app::Value arguments) {
  if (method == "isSupported") co_return !findFfmpeg().empty();
  if (method == "prepare") {
    co_return co_await prepare(textOf(arguments, "fileName"), textOf(arguments, "appName"));
  }
  if (method == "start") co_return co_await start(std::move(arguments));
  if (method == "setBitmap") co_return setBitmap(arguments);
  if (method == "stop") co_return co_await stop();

  if (method == "updateScene") {
    updateScene(arguments);
  } else if (method == "pause") {
    recorder_->pause();
  } else if (method == "resume") {
    recorder_->resume();
  } else if (method == "abort") {
    co_await abort();
  } else {
    co_return refuse(app::kNotImplemented, method);
  }
  co_return app::Value();
}

app::Task<app::MethodReply> LocalRecording::prepare(std::string file, std::string app) {
  if (file.empty()) co_return refuse("invalid_args", "fileName is required");
  ffmpeg_ = findFfmpeg();
  if (ffmpeg_.empty()) co_return refuse("unsupported", "ffmpeg is not available");
  const auto folder = outputFolder(app);
  if (g_mkdir_with_parents(folder.c_str(), 0755) != 0) {
    co_return refuse("io", "Cannot create " + folder.string());
  }
  // prepared_ is set only after this wait, so start can't take up the new path before its encoder
  // is known.
  codec_ = co_await findEncoder(ffmpeg_);
  if (codec_.empty()) co_return refuse("unsupported", ffmpeg_ + " does not run");
  prepared_ = folder / file;
  co_return prepared_;
}

// A start that fails keeps prepared_, so it can be tried again without another prepare; one that
// succeeds uses it up.
app::Task<app::MethodReply> LocalRecording::start(app::Value arguments) {
  if (prepared_.empty()) co_return refuse("state", "prepare() first");
  const Settings settings{.width = numberOf(arguments, "width", 1280),
                          .height = numberOf(arguments, "height", 720),
                          .fps = numberOf(arguments, "fps", 15),
                          .videoBitrate = numberOf(arguments, "videoBitrate", 2500000),
                          .ffmpegPath = ffmpeg_,
                          .outputPath = prepared_,
                          .codec = codec_};
  const app::Completer<void> ended;
  // On a busy machine it takes a while until another program runs.
  const std::string error = co_await app::inBackground([recorder = recorder_, settings, ended] {
    std::string reason;
    recorder->start(settings, [ended] { ended.complete(); }, reason);
    return reason;
  });
  if (!error.empty()) co_return refuse("start_failed", error);
  recording_ = settings.outputPath;
  // Another prepare may have run during the wait. If it chose a different path, that one stays for
  // the next start.
  if (prepared_ == recording_) prepared_.clear();
  app::spawn(reportEnd(ended.future(), recording_));
  co_return app::Value();
}

app::MethodReply LocalRecording::setBitmap(const app::Value& arguments) {
  const std::string id = textOf(arguments, "id");
  const int width = numberOf(arguments, "width", 0), height = numberOf(arguments, "height", 0);
  const auto* rgba = arguments.get<app::Bytes>("rgba");
  // Dividing the size instead of multiplying the sides can't overflow. A bitmap of 100 by 20 needs
  // 8000 bytes: 8000 / 4 / 100 gives 20 rows and passes, while 7999 bytes give 19 and are refused.
  // The sides are checked first, since width divides.
  if (id.empty() || width <= 0 || height <= 0 || !rgba || rgba->size() / 4 / width < size_t(height)) {
    return refuse("invalid_args", "id, width, height and rgba are required");
  }
  auto bitmap = std::make_shared<Bitmap>(width, height);
  bitmap->pixels.resize(size_t(width) * height * 4);
  // In memory, libyuv's ABGR is R, G, B, A and its ARGB is B, G, R, A. Red and blue change places;
  // alpha stays the fourth byte, where alphaBlit reads it.
  libyuv::ABGRToARGB(rgba->data(), width * 4, bitmap->pixels.data(), width * 4, width, height);
  // A scene in use keeps the old bitmap through its own pointer; the new one shows from the next
  // updateScene on.
  bitmaps_[id] = std::move(bitmap);
  return app::Value();
}

// Builds a new scene each time, because the recorder may still be using the last one. If nothing
// is recording it returns before any track is tapped.
void LocalRecording::updateScene(const app::Value& arguments) {
  if (!recorder_->open()) return;
  const auto bitmap = [&](const std::string& id) {
    const auto found = bitmaps_.find(id);
    return found == bitmaps_.end() ? nullptr : found->second;
  };
  auto scene = std::make_shared<Scene>();
  std::set<std::string> seen;
  for (const app::Value& tile : listOf(arguments, "tiles")) {
    const std::string id = textOf(tile, "source");
    seen.insert(id);
    const auto track = media::TrackRegistry::video(id);
    const auto tap = [&](const std::shared_ptr<VideoSource>& source) {
      return track->tap([source](const media::FramePtr& frame) { source->push(frame); });
    };
    // Without a track the tile stays, with a null source, and is drawn as a plain area with its
    // label.
    scene->tiles.push_back({.video = sourceOf(id, video_, track, tap),
                            .x = numberOf(tile, "x", 0),
                            .y = numberOf(tile, "y", 0),
                            .w = numberOf(tile, "w", 0),
                            .h = numberOf(tile, "h", 0),
                            .share = isSet(tile, "share"),
                            .speaking = isSet(tile, "speaking"),
                            .label = bitmap(textOf(tile, "label"))});
  }
  // Read once: the comparison with `named` below relies on everybody in this scene having exactly
  // this time.
  const auto now = Clock::now();
  for (const app::Value& entry : listOf(arguments, "audio")) {
    const auto* id = entry.as<std::string>();
    if (!id) continue;
    const auto track = media::TrackRegistry::audio(*id);
    const auto tap = [&](const std::shared_ptr<AudioSource>& source) {
      return track->tap(
          [source, recorder = recorder_.get()](const media::Piece& piece) { recorder->push(*source, piece); });
    };
    // Somebody whose track is gone doesn't get the new time, and so runs out like somebody the
    // scene has dropped.
    if (sourceOf(*id, audio_, track, tap)) audio_[*id].named = now;
  }
  // Pictures end at once, sound only after kLastWords: somebody named 3 seconds ago is still
  // mixed, while after 11 seconds the next scene update removes the entry.
  std::erase_if(video_, [&](const auto& entry) { return !seen.contains(entry.first); });
  std::erase_if(audio_, [&](const auto& entry) { return now - entry.second.named > kLastWords; });
  for (const auto& [id, tapped] : audio_) {
    scene->audio.push_back(tapped.source);
    // What this source holds is still mixed, but the mixer needn't wait for more.
    if (tapped.named != now) tapped.source->giveUp();
  }
  scene->clock = bitmap(textOf(arguments, "clock"));
  recorder_->setScene(std::move(scene));
}

void LocalRecording::forgetMeeting() {
  video_.clear();
  audio_.clear();
  bitmaps_.clear();
}

// Empties recording_ before the wait, so that reportEnd, if it wakes meanwhile, sees a different
// path and does nothing. The taps go too, but the recorder's scene still shares the sources and
// the sound waiting in them.
app::Task<app::MethodReply> LocalRecording::stop() {
  const std::string path = std::exchange(recording_, {});
  forgetMeeting();
  const int status = co_await app::inBackground([recorder = recorder_] { return recorder->stop(); });
  // However ffmpeg ends, what it has written plays. There is nothing before the first picture.
  const bool isMissing = path.empty() || (recorder_->duration().count() > 0 && !std::filesystem::exists(path));
  // With status 1, a file on disk still counts as success, and a duration of 0 gives an empty
  // path. Status 1 with 3000 ms recorded and no file is refused, as is a stop when nothing was
  // recording.
  if (status != 0 && isMissing) co_return refuse("ffmpeg", "ffmpeg exited with " + std::to_string(status));
  co_return result(path, *recorder_);
}

// The path is cleared before the wait, so that reportEnd stays silent about a file that is being
// deleted.
app::Task<void> LocalRecording::abort() {
  prepared_.clear();
  recording_.clear();
  forgetMeeting();
  co_await app::inBackground([recorder = recorder_] { recorder->abort(); });
}

app::Task<void> LocalRecording::reportEnd(app::Future<void> ended, std::string path) {
  co_await ended;
  if (recording_ != path) co_return;  // it has been stopped meanwhile
  // The recorder has to be closed even though ffmpeg has ended. The reply may be a refusal, so it
  // is dropped and the event gets a result of its own.
  co_await stop();
  co_await messenger_->call(app::kRecordingEvents, "ended", result(path, *recorder_));
}

}  // namespace zunaro
