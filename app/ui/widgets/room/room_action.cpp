/*
 * Runs what the user does with microphone, camera and background, and turns failures into toasts.
 * The device functions end in runRoomAction, which catches standard exceptions, so callers needn't
 * handle those themselves. Turning a device on first asks the room whether it may publish; turning
 * it off doesn't.
 */
#include "ui/widgets/room/room_action.h"

#include "providers/room/room_provider.h"

namespace app {

std::string deviceErrorText(const media::DeviceError& error, const std::string& otherwise) {
  using enum media::DeviceError::Reason;
  // There is no default case, so compilers can warn when a new reason isn't handled. The two that
  // fall through have no words of their own and get the caller's.
  switch (error.reason) {
    case busy:
      return texts.room_deviceInUse;
    case denied:
      return texts.room_devicePermissionDenied;
    case gone:
      return texts.room_deviceNotFound;
    case silent:
    case failed:
      break;
  }
  return otherwise;
}

// `failure` is taken by value because it is needed after the wait, when the caller's string may be
// gone. `owner` is only a reference and has to be there when a toast is shown.
Task<void> runRoomAction(ui::Component& owner, Task<void> action, std::string failure) {
  try {
    co_await action;
  } catch (const media::DeviceError& error) {
    showAppToast(owner.root(), deviceErrorText(error, failure));
  } catch (const std::exception& error) {
    // The exception's own text goes to the log; the user reads `failure` instead.
    g_warning("Room action failed: %s", error.what());
    showAppToast(owner.root(), failure);
  }
}

Task<void> turnOnMicrophone(ui::Component& owner) {
  if (!roomNotifierProvider()->state().mayPublish(media::Source::microphone)) {
    showAppToast(owner.root(), texts.room_audioDisabledByHost);
    co_return;
  }
  co_await runRoomAction(owner, localMediaProvider()->setMicrophoneEnabled(true), texts.room_unableToUpdateMicrophone);
}

Task<void> turnOnCamera(ui::Component& owner) {
  if (!roomNotifierProvider()->state().mayPublish(media::Source::camera)) {
    showAppToast(owner.root(), texts.room_videoDisabledByHost);
    co_return;
  }
  co_await runRoomAction(owner, localMediaProvider()->setCameraEnabled(true), texts.room_unableToUpdateCamera);
}

Task<void> turnOffMicrophone(ui::Component& owner) {
  // Not a coroutine itself: it hands on the task of runRoomAction, which the caller has to await
  // or spawn.
  return runRoomAction(owner, localMediaProvider()->setMicrophoneEnabled(false), texts.room_unableToUpdateMicrophone);
}

Task<void> turnOffCamera(ui::Component& owner) {
  return runRoomAction(owner, localMediaProvider()->setCameraEnabled(false), texts.room_unableToUpdateCamera);
}

Task<void> toggleMicrophone(ui::Component& owner) {
  // Goes by what the user wants, not by what the device has reached, so a press while it is still
  // starting turns it off.
  return roomNotifierProvider()->state().microphoneWanted ? turnOffMicrophone(owner) : turnOnMicrophone(owner);
}

Task<void> toggleCamera(ui::Component& owner) {
  return roomNotifierProvider()->state().cameraWanted ? turnOffCamera(owner) : turnOnCamera(owner);
}

Task<void> blurMyBackground(ui::Component& owner, bool blurred) {
  const BackgroundEffect blur{.type = BackgroundEffect::Type::blur, .displayName = "Blur"};
  return runRoomAction(owner, localMediaProvider()->setBackgroundEffect(blurred ? blur : BackgroundEffect()),
                       texts.room_unableToUpdateCamera);
}

}  // namespace app
