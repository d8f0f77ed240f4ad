// What the user sends to a meeting: camera and microphone, as the devices give them, and a shared screen.
//
//   sending_.sendTo(room);       also before it is connected
//   sending_.publish();          something may have changed
//   co_await sending_.startScreenShare(surface);
#pragma once

#include "media/capture/screen.h"
#include "providers/devices/local_media_provider.h"
#include "providers/room/room_state.h"

namespace app {

class RoomSending : public Lifetime {
 public:
  /// `state` is that of the meeting, which stays up to date. `wantScreen` notes in it whether the user wants to share.
  RoomSending(const RoomState& state, std::function<void(bool)> wantScreen)
      : state_(state), wantScreen_(std::move(wantScreen)) {}

  /// To this room from now on, or, if it is null, to none. A shared screen is kept for the next one.
  void sendTo(std::shared_ptr<media::Room> room);
  /// Sends the others what the devices give at the moment, and what the user may send.
  void publish();
  /// Looks whether it arrives, and tries again what has failed. To be called every five seconds.
  void check();
  /// Others have ended it, or it isn't allowed any more.
  void turnOff(media::Source source);

  // See RoomNotifier.
  Task<media::ParticipantPtr> startScreenShare(media::Surface surface, std::string insteadOf);
  Task<media::ParticipantPtr> startPickedScreenShare(unsigned long parent, std::string insteadOf);
  Task<void> stopScreenShare();
  /// Nothing of the screen passes any more. The room hears of it with the next publish().
  void endShare();
  /// Whether the user shares a screen, or chooses one.
  bool isShowingScreen() const { return screen_.isOn() || screen_.isAsking(); }

 private:
  void obeyPermissions();
  Task<void> publishAsIs(media::Source source);
  Task<void> publishScreen();
  void noteWhetherPublished();
  Task<void> checkMicrophone();
  Task<media::ParticipantPtr> share(Task<bool> capture, int width, int height, std::string insteadOf);

  const RoomState& state_;
  const std::function<void(bool)> wantScreen_;
  const std::shared_ptr<LocalMedia> media_ = localMediaProvider();

  std::shared_ptr<media::Room> room_;
  /// Each device has its own queue, and each room new ones: the room that was left may never answer.
  struct Steps {
    CatchUp camera, microphone, screen;
  };
  std::unique_ptr<Steps> steps_;

  media::PictureFormat cameraFormat_;           // in which the camera is sent
  std::optional<media::VideoSending> sharing_;  // how the screen is sent, as long as it is shared
  media::ScreenCapture screen_{[this](const media::DeviceError&) { spawn(stopScreenShare()); }};

  bool isMissing_ = false;  // the others don't have the microphone, though it is on
  Timer missing_;
  std::optional<std::uint64_t> bytesSent_;  // of the microphone
  int stalled_ = 0;                         // how many times in a row that number was the same
};

}  // namespace app
