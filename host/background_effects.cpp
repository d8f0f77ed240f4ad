/*
 * Answers calls on a method channel by putting a camera track through a processor, which has its
 * own thread. Pictures arrive through a tap that fills a single slot; the thread empties it,
 * converts the picture to ARGB, lets the compositor change it and pushes the result to the output
 * track. Effect and model are loaded in the background, so several calls can overlap, and a
 * running number decides whose effect stays. The output is either handed to the caller as a track
 * or shown on a loopback camera. Callers are remembered for each camera, and the processor goes
 * with the last of them.
 */
#include "host/background_effects.h"

#include <libyuv.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>

namespace zunaro {
namespace {

using bg_engine::EffectConfig;
using bg_engine::EffectKind;

void log(const std::string& line) { g_message("%s", line.c_str()); }

app::MethodReply refuse(const char* code, std::string message) {
  return std::unexpected(app::MethodError{code, std::move(message)});
}

std::string textOf(const app::Value& map, const char* key) {
  const auto* text = map.get<std::string>(key);
  return text ? *text : "";
}

/// "assets/Aurora.PNG" names the gradient "aurora".
std::string presetName(const app::Value& effect) {
  std::string path = textOf(effect, "assetPath");
  if (path.empty()) path = textOf(effect, "filePath");
  if (path.empty()) return "sunrise";
  // Without a slash rfind() gives npos, and npos + 1 wraps to 0, so the whole path is kept.
  // Without a dot the next line keeps the whole name in the same way.
  std::string name = path.substr(path.rfind('/') + 1);
  name = name.substr(0, name.rfind('.'));
  std::ranges::transform(name, name.begin(), g_ascii_tolower);
  return name;
}

EffectConfig parseEffect(const app::Value& effect) {
  EffectConfig config;
  const std::string type = textOf(effect, "type");
  if (type == "blur") {
    config.kind = EffectKind::blur;
    // The radius may come as a real or a whole number. If it is neither, the default of the
    // configuration stays.
    if (const auto* real = effect.get<double>("blurRadius")) config.blurRadius = *real;
    if (const auto* whole = effect.get<int64_t>("blurRadius")) config.blurRadius = *whole;
  } else if (type == "presetImage") {
    config.kind = EffectKind::preset;
    config.presetName = presetName(effect);
  } else if (type == "customImage") {
    config.kind = EffectKind::image;
    config.imagePath = textOf(effect, "filePath");
  }
  return config;
}

std::string segmentationModelPath(const std::string& folder) {
  // The first readable model wins, so the order is the preference. The last resort below is
  // returned unchecked; if it is absent, that shows only when the segmenter is created.
  for (const char* name : {"pp_humanseg_v2", "pp_humanseg", "selfie_segmenter"}) {
    const std::string path = folder + "/" + name + ".tflite";
    if (access(path.c_str(), R_OK) == 0) return path;
  }
  return folder + "/selfie_segmenter_landscape.tflite";
}

std::unique_ptr<bg_engine::SelfieSegmenter> findPersonsWith(const std::string& model, std::string& error) {
  // Both pp_humanseg names contain this text and get their input from -1 to 1; the
  // selfie_segmenter models get it from 0 to 1.
  const bool signedInput = model.find("pp_humanseg") != std::string::npos;
  // With more threads than one it takes longer.
  return bg_engine::SelfieSegmenter::create(
      model, error, 1, signedInput ? bg_engine::InputNorm::MinusOneToOne : bg_engine::InputNorm::ZeroToOne);
}

/// A line in the log for every 300 pictures.
class Statistics {
 public:
  void add(std::chrono::duration<double, std::milli> time) {
    total_ += time.count();
    longest_ = std::max(longest_, time.count());
    // The first 299 calls of a round end here. The 300th logs the figures and sets them all back
    // to zero.
    if (++count_ < 300) return;
    g_message("[bg-effect] processed %d frames: avg %.1f ms, max %.1f ms", count_, total_ / count_, longest_);
    *this = {};
  }

 private:
  int count_ = 0;
  double total_ = 0, longest_ = 0;
};

}  // namespace

// Members are destroyed in the reverse order of their declaration: first the tap, then the thread,
// which is asked to stop and joined. The slot, the mutex and the compositor still exist until
// then, so `thread_` and `tap_` must stay last in the class.
BackgroundEffectProcessor::BackgroundEffectProcessor(std::shared_ptr<media::VideoTrack> camera,
                                                     std::shared_ptr<media::VideoTrack> output,
                                                     std::unique_ptr<bg_engine::SelfieSegmenter> segmenter,
                                                     std::shared_ptr<const bg_engine::Effect> effect)
    : output_(std::move(output)),
      compositor_(std::move(segmenter), std::move(effect), log),
      thread_([this](std::stop_token stop) { run(stop); }),
      tap_(camera->tap([this](const media::FramePtr& frame) {
        {
          // A picture that still waits is overwritten: if 2 and 3 arrive while 1 is being
          // processed, only 3 follows. The lock ends before the notification, so the woken thread
          // needn't wait for it.
          const std::lock_guard lock(mutex_);
          next_ = frame;
        }
        arrived_.notify_one();
      })) {}

void BackgroundEffectProcessor::setEffect(std::shared_ptr<const bg_engine::Effect> effect) {
  compositor_.setEffect(std::move(effect));
}

void BackgroundEffectProcessor::run(std::stop_token stop) {
  Statistics statistics;
  while (true) {
    media::FramePtr frame;
    {
      std::unique_lock lock(mutex_);
      // False means that a stop was requested and the slot is empty. If a picture still waits at
      // that moment, it is processed first and the loop ends at the next wait.
      if (!arrived_.wait(lock, stop, [this] { return next_ != nullptr; })) return;
      // The swap leaves null in the slot, which makes the next wait a real one. The slow work then
      // runs without the lock, and the tap is not held up.
      frame.swap(next_);
    }
    const auto start = std::chrono::steady_clock::now();
    frame = processFrame(frame);
    statistics.add(std::chrono::steady_clock::now() - start);
    output_->push(frame);
  }
}

media::FramePtr BackgroundEffectProcessor::processFrame(const media::FramePtr& frame) {
  if (!compositor_.hasEffect()) return frame;
  const auto& [width, height, plane, stride, time] = *frame;
  // Four bytes for each pixel: 1280 x 720 needs 3,686,400. The buffer is a member so that pictures
  // of the same size reuse its memory.
  argb_.resize(size_t(width) * height * 4);
  libyuv::I420ToARGB(plane[0], stride[0], plane[1], stride[1], plane[2], stride[2], argb_.data(), width * 4, width,
                     height);
  if (!compositor_.process(argb_.data(), width, height)) return frame;
  // The result gets a buffer of its own, since the camera's picture is shared, and keeps the time
  // of the original.
  auto changed = std::make_shared<media::FrameBuffer>(width, height, time);
  libyuv::ARGBToI420(argb_.data(), width * 4, changed->data(0), changed->stride[0], changed->data(1),
                     changed->stride[1], changed->data(2), changed->stride[2], width, height);
  return changed;
}

BackgroundEffects::BackgroundEffects(app::Messenger& messenger, std::string models, DeviceCalls devices)
    : models_(std::move(models)),
      devices_(std::move(devices)),
      channel_(messenger.handle("zunaro/background_effects", [this](std::string method, app::Value arguments) {
        return handle(std::move(method), std::move(arguments));
      })) {}

app::Task<app::MethodReply> BackgroundEffects::handle(std::string method, app::Value arguments) {
  if (method == "isSupported") co_return true;
  const std::string track = textOf(arguments, "trackId");
  const std::string processed = textOf(arguments, "processedTrackId");
  if (method == "applyEffect") {
    const app::Value* effect = arguments.at("effect");
    if (track.empty() || !effect) co_return refuse("invalid_args", "Missing trackId or effect");
    co_return co_await applyEffect(track, processed, parseEffect(*effect));
  }
  if (method == "clearEffect") {
    if (track.empty()) co_return refuse("invalid_args", "Missing trackId");
    clearEffect(track, processed);
    co_return app::Value();
  }
  co_return refuse(app::kNotImplemented, method);
}

app::Task<app::MethodReply> BackgroundEffects::applyEffect(std::string track, std::string processed,
                                                           EffectConfig config) {
  const auto isOutput = [&](const auto& camera) { return camera.second.processor->output().id() == track; };
  if (std::ranges::any_of(cameras_, isOutput)) {
    co_return refuse("invalid_track", "Refusing to process an effect output track");
  }
  const auto camera = media::TrackRegistry::video(track);
  if (!camera) co_return refuse("track_not_found", "Camera track not found");
  // Without a processor there is nothing to switch off. With one, the call goes on and the new
  // effect replaces the old one, while the processor stays until it is cleared.
  if (config.kind == EffectKind::none && !cameras_.contains(track)) co_return app::Value();
  // An empty `processed` asks for the virtual camera. It is looked for at the first need, and
  // again at each later call until one is found.
  if (processed.empty() && !loopback_) loopback_ = LoopbackCamera::find(devices_);
  if (processed.empty() && !loopback_) co_return refuse("no_virtual_camera", LoopbackCamera::hint());

  struct Prepared {
    std::shared_ptr<const bg_engine::Effect> effect;
    std::string error;
    std::unique_ptr<bg_engine::SelfieSegmenter> segmenter;
  };
  // Taken before the wait, so the numbers follow the order of the calls. If call 2 is ready before
  // call 1, it sets 2 as the number in force, and call 1 then leaves the effect alone because 1 is
  // not greater.
  const int change = ++changes_;
  // The task gets copies of the configuration and the folder, so it doesn't touch this object from
  // another thread.
  auto [effect, error, segmenter] = co_await app::inBackground([config, folder = models_] {
    Prepared prepared{.effect = bg_engine::loadEffect(config)};
    prepared.segmenter = findPersonsWith(segmentationModelPath(folder), prepared.error);
    return prepared;
  });
  if (!effect) co_return refuse("invalid_image", "Cannot read the picture " + config.imagePath);

  // Looked up only now: other calls may have added or removed the camera during the wait.
  auto found = cameras_.find(track);
  if (found == cameras_.end()) {
    // Only a new processor needs the segmenter; an existing one keeps its own, so a model that
    // fails to load doesn't matter there.
    if (!segmenter) co_return refuse("no_model", error);
    found = cameras_.try_emplace(track).first;
    const auto output = camera->processed(processed.empty() ? track + "-for-loopback" : processed);
    found->second.processor = std::make_unique<BackgroundEffectProcessor>(camera, output, std::move(segmenter), effect);
    g_message("[bg-effect] processor attached to camera track '%s'", track.c_str());
  } else if (change > found->second.change) {  // otherwise a later choice was ready earlier
    found->second.processor->setEffect(effect);
  }
  found->second.change = std::max(found->second.change, change);
  // As this is a set, a user who applies several effects counts once, and a single clear is
  // enough.
  found->second.users.insert(processed);
  media::VideoTrack& output = found->second.processor->output();
  // The reply names the track of the shared processor, which a second caller gets too, even if it
  // gave another `processed`.
  if (!processed.empty()) co_return app::ValueMap{{"kind", "customTrack"}, {"trackId", output.id()}};
  if (!found->second.shown) found->second.shown = loopback_->show(output);
  co_return app::ValueMap{{"kind", "v4l2"}, {"device", loopback_->path()}};
}

void BackgroundEffects::clearEffect(const std::string& track, const std::string& processed) {
  const auto found = cameras_.find(track);
  if (found == cameras_.end()) return;
  // The empty id stands for the virtual camera, so clearing it ends that display while other users
  // keep their track. Erasing the last user's entry destroys the processor and joins its thread.
  found->second.users.erase(processed);
  if (processed.empty()) found->second.shown = {};
  if (found->second.users.empty()) cameras_.erase(found);
}

}  // namespace zunaro
