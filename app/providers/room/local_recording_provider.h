// Recording the meeting on the user's own machine, announced to everybody in it.
//
//   filming_ = recording->film([this] { return sceneInput(); });     the meeting's page
//   const auto started = co_await recording->start(id, title);       a control
//   const auto path = co_await recording->stop();
//
// The rest happens by itself. After a lost connection the recording is announced again, or else it ends. It also ends
// with the meeting: when the user leaves it, or when nobody tries to come back any more.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "providers/room/room_reconnect_controller.h"
#include "services/local_recording/local_recording_backend.h"

namespace app {

class MeetingRepository;

/// `stopping` lasts until the file is finished.
enum class LocalRecordingStatus { idle, starting, recording, paused, stopping };

/// A recording that no control has stopped.
struct EndedRecording {
  enum class Why {
    over,         ///< with the meeting, or the permission
    failed,       ///< as with a full disk
    unannounced,  ///< the others couldn't be told of it again
  };
  std::string path;  ///< empty if nothing was written
  Why why = Why::over;
  bool operator==(const EndedRecording&) const = default;
};
/// Until the user has been told.
inline Provider<ValueNotifier<std::optional<EndedRecording>>> endedRecordingProvider{Keep::always};

class LocalRecordingController : public StateNotifier<LocalRecordingStatus> {
 public:
  using SceneSource = std::function<RecordingSceneInput()>;

  LocalRecordingController();

  /// `source` is asked for every picture, until the subscription ends.
  Subscription film(SceneSource source);

  /// Ignored unless idle.
  Task<Result<>> start(std::string meetingId, std::string title);
  /// The path of the finished file; empty if no recording had begun.
  Task<Result<std::string>> stop();
  /// The same where no control asks for it: see endedRecordingProvider.
  Task<void> finish(EndedRecording::Why why = EndedRecording::Why::over);
  Task<Result<>> pause();
  Task<Result<>> resume();
  bool isActive() const {
    return state() == LocalRecordingStatus::recording || state() == LocalRecordingStatus::paused;
  }

  /// Tells the service that the user doesn't record any more. This happens at each end of a recording; call it only if
  /// the service still names the user as recording.
  Task<Result<>> reportStopped(MeetingPass pass, std::string identity);

  /// The file's name without its extension: the title as far as file systems take it, and the time.
  static std::string suggestedFileName(const std::string& title);

 private:
  struct Recording {
    MeetingPass pass;
    std::string identity;  // under which it is announced; empty if it isn't
    bool lost = false;     // it ended by itself before it had begun
    int reports = 0;       // how often it was to be announced again
    LocalRecordingBackendNative backend;
  };

  Task<Result<>> begin(std::shared_ptr<Recording> recording, std::string title);
  Task<Result<>> announce(std::shared_ptr<Recording> recording);
  Task<void> reportStillRecording();
  /// Lets the others know at once, while the file is still being finished.
  void endAnnouncement(Recording& recording);
  void end();
  void follow(const RoomState& room);
  void endIfLost();
  RecordingScene scene();
  Task<MethodReply> endedByItself(Value what);

  const std::shared_ptr<MeetingRepository> meetings_;
  std::shared_ptr<SceneSource> source_;
  std::shared_ptr<Recording> recording_;  // unless idle
  std::shared_ptr<RoomNotifier> room_;    // unless idle
  RoomState::Phase roomPhase_{};
  const std::shared_ptr<RoomReconnectController> reconnect_ = roomReconnectControllerProvider();
  Timer unannounced_;
  Subscription roomChanges_, reconnectChanges_, hostEvents_;
};
inline Provider<LocalRecordingController> localRecordingControllerProvider{Keep::always};

}  // namespace app
