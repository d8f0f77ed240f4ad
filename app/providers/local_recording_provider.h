// Recording the meeting on the user's own machine, announced to everybody in it.
//
//   filming_ = recording->film([this] { return sceneInput(); });     the meeting's page
//   const auto started = co_await recording->start(id, title);       a control
//   const auto path = co_await recording->stop();
//
// Nobody has to think of it any more: it is announced again after a lost connection, and ends when
// the user leaves the meeting.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "data/repositories/meeting_repository.h"
#include "providers/room/room_provider.h"
#include "services/local_recording/local_recording_backend.h"

namespace app {

/// `stopping` lasts until the file is finished.
enum class LocalRecordingStatus { idle, starting, recording, paused, stopping };

/// The file of a recording that ended by itself, as with a full disk, until the user has been told.
/// Empty if nothing was written.
inline Provider<ValueNotifier<std::optional<std::string>>> localRecordingLostProvider{Keep::always};

class LocalRecordingController : public StateNotifier<LocalRecordingStatus> {
 public:
  using SceneSource = std::function<RecordingSceneInput()>;

  LocalRecordingController();

  /// Asked for every picture, until the subscription ends.
  Subscription film(SceneSource source);

  /// Ignored unless idle.
  Task<Result<>> start(std::string meetingId, std::string title);
  /// The path of the finished file; empty if there was nothing to stop, or only a start.
  Task<Result<std::string>> stop();
  Task<Result<>> pause();
  Task<Result<>> resume();
  bool isActive() const {
    return state() == LocalRecordingStatus::recording || state() == LocalRecordingStatus::paused;
  }

  /// The file's name without its extension: the title as far as file systems take it, and the time.
  static std::string suggestedFileName(const std::string& title);

 private:
  struct Recording {
    MeetingPass pass;
    std::string identity;  // under which it is announced; empty if it isn't
    bool lost = false;     // it ended by itself before it had begun
    LocalRecordingBackendNative backend;
  };

  Task<Result<>> begin(std::shared_ptr<Recording> recording, std::string title);
  Task<Result<>> announce(std::shared_ptr<Recording> recording);
  Task<void> onLeavingRoom();
  Task<void> reportStillRecording();
  Task<void> reportStopped(MeetingPass pass, std::string identity);
  /// Others may know at once, while the file is still being finished.
  void endAnnouncement(Recording& recording);
  void end();
  void follow(const RoomState& room);
  RecordingScene scene();
  Task<MethodReply> endedByItself(Value what);

  const std::shared_ptr<MeetingRepository> meetings_ = meetingRepositoryProvider();
  std::shared_ptr<SceneSource> source_;
  std::shared_ptr<Recording> recording_;  // unless idle
  std::shared_ptr<RoomNotifier> room_;    // the same
  RoomState::Phase roomPhase_{};
  Subscription roomChanges_, hostEvents_;
};
inline Provider<LocalRecordingController> localRecordingControllerProvider{Keep::always};

}  // namespace app
