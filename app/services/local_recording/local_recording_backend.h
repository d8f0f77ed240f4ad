// Drives the program's recorder (host/local_recording.h) through one recording: tells it fifteen times a second what to
// show and play, and draws the names and the clock.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

#include "core/errors/api_exception.h"
#include "services/host_services.h"
#include "services/local_recording/recording_scene.h"

namespace app {

/// prepare, start, then stop or abort; for the next recording there is a new one.
class LocalRecordingBackendNative : public Lifetime {
 public:
  ~LocalRecordingBackendNative() { endScenes(); }

  /// The path of the file that will be written. `name` has no extension.
  Task<Result<std::string>> prepare(std::string name);
  /// `scene` is called for every picture.
  Task<Result<>> start(std::function<RecordingScene()> scene);
  Task<Result<>> pause() { return call("pause"); }
  Task<Result<>> resume() { return call("resume"); }
  /// Where the finished file is; empty if it ended before its first picture.
  Task<Result<std::string>> stop();
  /// Ends the recording and leaves no file.
  Task<void> abort();
  /// Shows nothing and asks for no scenes any more: for a recording that has ended by itself.
  void endScenes();

 private:
  struct Shown {
    std::shared_ptr<media::VideoTrack> track;
    int width = 0, height = 0;
    bool operator==(const Shown&) const = default;
  };

  Task<Result<>> call(std::string method, Value arguments = {});
  Task<void> pushScenes();
  Task<void> pushScene();
  /// Asks for pictures as large as they are drawn.
  void showTiles(const std::vector<PlacedTile>& tiles);
  Task<std::string> labelFor(RecordingTile tile);
  Task<void> refreshClock();
  Task<void> sendText(std::string id, std::string text);

  const std::shared_ptr<Messenger> host_ = hostServicesProvider();
  std::function<RecordingScene()> scene_;
  std::string path_;
  bool ended_ = false;
  Timer next_;
  std::set<std::string> sentLabels_;
  std::string clock_, clockText_;
  std::map<std::string, Shown> shown_;  // by the track's id
};

}  // namespace app
