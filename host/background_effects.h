// Background effects for the camera: blur or a picture behind the person, applied to a camera's
// track and sent on as a second track, which lies behind the same gate.
#pragma once

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <thread>

#include "background_engine/frame_compositor.h"
#include "host/loopback_camera.h"
#include "media/tracks.h"
#include "toolkit/channel/messenger.h"

namespace zunaro {

/// Puts every picture of a camera through a compositor, on a thread of its own. If that takes
/// longer than the next picture, the ones between are left out: pictures never queue.
class BackgroundEffectProcessor {
 public:
  BackgroundEffectProcessor(std::shared_ptr<media::VideoTrack> camera, std::shared_ptr<media::VideoTrack> output,
                            std::unique_ptr<bg_engine::SelfieSegmenter> segmenter,
                            std::shared_ptr<const bg_engine::Effect> effect);

  /// From the next picture on. Without an effect the pictures pass untouched.
  void setEffect(std::shared_ptr<const bg_engine::Effect> effect);
  media::VideoTrack& output() const { return *output_; }

 private:
  void run(std::stop_token stop);
  media::FramePtr processFrame(const media::FramePtr& frame);

  const std::shared_ptr<media::VideoTrack> output_;
  bg_engine::FrameCompositor compositor_;
  std::vector<uint8_t> argb_;

  std::mutex mutex_;
  std::condition_variable_any arrived_;
  media::FramePtr next_;
  std::jthread thread_;
  media::Tap tap_;
};

/// The service behind the method channel "zunaro/background_effects". Main thread.
///
///   isSupported                                      true
///   applyEffect {trackId, effect, processedTrackId}  {kind: "customTrack", trackId}: send that one
///   applyEffect {trackId, effect}                    {kind: "v4l2", device}: a virtual camera shows it
///   clearEffect {trackId, processedTrackId}          null
///
/// One effect for each camera, shared by all who ask for it; it ends when the last one has cleared
/// it.
class BackgroundEffects : public app::Lifetime {
 public:
  /// `models` is the folder with the person finder.
  BackgroundEffects(app::Messenger& messenger, std::string models, DeviceCalls devices = {});

 private:
  struct Camera {
    std::unique_ptr<BackgroundEffectProcessor> processor;
    media::Tap shown;             // on the virtual camera
    std::set<std::string> users;  // by the id that each gave for the processed track
    int change = 0;               // the number of the one in force
  };

  app::Task<app::MethodReply> handle(std::string method, app::Value arguments);
  app::Task<app::MethodReply> applyEffect(std::string track, std::string processed, bg_engine::EffectConfig config);
  void clearEffect(const std::string& track, const std::string& processed);

  const std::string models_;
  const DeviceCalls devices_;
  std::unique_ptr<LoopbackCamera> loopback_;  // once it was asked for
  int changes_ = 0;
  std::map<std::string, Camera> cameras_;  // by the camera track's id
  app::Subscription channel_;
};

}  // namespace zunaro
