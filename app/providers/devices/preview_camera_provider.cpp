/*
 * Gives those who look one picture of the user, borrowed from the shared camera or taken with a
 * camera of its own. Changes in the wishes or the shared media, and lookers coming or going, lead
 * to follow(), which queues a step; the step decides by the state at that time.
 */
#include "providers/devices/preview_camera_provider.h"

namespace app {

constexpr media::PictureFormat kFormat{1280, 720, 15};  // as the others see it, but for one pair of eyes

PreviewCamera::PreviewCamera()
    : StateNotifier({}),
      camera_([this](const media::DeviceError& error) { set({.failed = true, .reason = error.reason}); }, "preview") {
  const auto changed = [this](const auto&) { follow(); };
  subscriptions_.push_back(media_->listen(changed));
  subscriptions_.push_back(wishes_->listen(changed));
}

Subscription PreviewCamera::look() {
  ++lookers_;
  follow();
  return Subscription([this, alive = lifetime()] {
    if (!*alive) return;
    --lookers_;
    follow();
  });
}

void PreviewCamera::giveUp() {
  camera_.turnOff();
  set({.failed = true});
}

void PreviewCamera::follow() {
  if (!isAlone()) camera_.turnOff();
  // When the last looker leaves, one more step clears the picture and releases the effect; after
  // that the state is the default one, and changes start nothing.
  if (lookers_ || state() != PreviewCameraState()) spawn(steps_.run([this] { return step(); }));
}

Task<void> PreviewCamera::step() {
  if (isAlone()) co_return co_await open();
  const auto& media = media_->state();
  if (lookers_ && media.cameraShared)
    set({.picture = media.picture});
  else
    set({.failed = lookers_ > 0});
  co_await effects_.release();
}

Task<void> PreviewCamera::open() {
  const Device device = *media_->state().camera;
  co_await effects_.apply(camera_.track()->id(), wishes_->state().backgroundEffect);
  if (!isAlone()) co_return;  // another step follows
  try {
    co_await camera_.turnOn(device, kFormat);
    // The camera may have been turned off during the wait, and then its track must not be shown.
    if (camera_.isOn()) set({.picture = effects_.track() ?: camera_.track()});
  } catch (const media::DeviceError& error) {
    g_message("[devices] preview: %s", error.what());
    set({.failed = true, .reason = error.reason});
  }
}

}  // namespace app
