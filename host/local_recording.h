// Recording a meeting on the user's own machine.
#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <string>

#include "host/local_recorder_core.h"
#include "toolkit/channel/messenger.h"

namespace zunaro {

/// The service behind the method channel "zunaro/local_recording". Main thread; it never waits
/// there for ffmpeg, except at its own end, when it finishes a running recording.
///
///   isSupported                                  whether there is an ffmpeg
///   prepare {fileName, appName}                  the path of the file that the next start writes
///   start {width, height, fps, videoBitrate}     null
///   setBitmap {id, width, height, rgba}          null; a label or the clock
///   updateScene {tiles, audio, clock}            null; what is seen and heard from now on
///   pause, resume                                null
///   stop                                         {path, durationMs}; no path without a picture
///   abort                                        null; the file is deleted
///
/// The colours of a bitmap are not multiplied by its alpha.
///
/// If ffmpeg ends by itself (a full disk), the service calls "ended" {path, durationMs} on the
/// channel app::kRecordingEvents. The file holds what was written until then, and nothing is
/// recording any more.
class LocalRecording : public app::Lifetime {
 public:
  explicit LocalRecording(std::shared_ptr<app::Messenger> messenger);
  ~LocalRecording();

 private:
  template <class Track, class Source>
  struct Tapped {
    std::weak_ptr<Track> track;
    std::shared_ptr<Source> source;
    media::Tap tap;
    std::chrono::steady_clock::time_point named{};  // when the scene last named it
  };

  app::Task<app::MethodReply> handle(std::string method, app::Value arguments);
  app::Task<app::MethodReply> prepare(std::string file, std::string app);
  app::Task<app::MethodReply> start(app::Value arguments);
  app::MethodReply setBitmap(const app::Value& arguments);
  void updateScene(const app::Value& arguments);
  app::Task<app::MethodReply> stop();
  app::Task<void> abort();
  app::Task<void> reportEnd(app::Future<void> ended, std::string path);
  /// Forgets everybody in this meeting, so that nobody of them gets into the next file.
  void forgetMeeting();

  const std::shared_ptr<app::Messenger> messenger_;
  const std::shared_ptr<localrec::Recorder> recorder_;  // shared with the thread that waits for its end
  std::string prepared_, recording_;                    // paths; empty when there is none
  std::string ffmpeg_, codec_;
  std::map<std::string, std::shared_ptr<const localrec::Bitmap>> bitmaps_;
  std::map<std::string, Tapped<media::VideoTrack, localrec::VideoSource>> video_;
  std::map<std::string, Tapped<media::AudioTrack, localrec::AudioSource>> audio_;
  app::Subscription channel_;
};

}  // namespace zunaro
