/*
 * Shows the camera in a dialog that closes with a still taken from it. A watch on the camera's
 * state fits the button's text and sensitivity to what a press would do. press() then either has
 * the view try again or waits for takePicture().
 */
#include "ui/widgets/profile/selfie_dialog.h"

#include <atomic>

#include "ui/widgets/profile/picture_dialog.h"
#include "ui/widgets/settings/own_picture.h"

using namespace ui;
using namespace std::chrono_literals;

namespace app {

namespace {

constexpr int kWidth = 960, kHeight = 720;

/// What the camera sees next, as the others would see it. Null if nothing comes.
Task<Picture> takePicture(std::shared_ptr<media::VideoTrack> track) {
  const Completer<void> taken;
  // Becomes true only after setArea(), so calls that come before the area is set don't end the
  // wait.
  const auto ready = std::make_shared<std::atomic<bool>>(false);
  media::View view(track, [taken, ready] {
    if (*ready) taken.complete();
  });
  view.setArea({.width = kWidth, .height = kHeight});
  *ready = true;
  Timer patience;
  // Ends the wait if nothing comes. Whether there is a picture is decided below, whichever of the
  // two came first.
  patience.start(5s, [taken] { taken.complete(); });
  co_await taken.future();
  const auto picture = view.picture();
  if (!picture) co_return nullptr;
  // Only borrows the pixels, so `picture` must live until the pixbuf has been made from them.
  // RGB24 has no alpha, and so neither has the pixbuf.
  const std::shared_ptr<cairo_surface_t> surface(
      cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture->pixels.get()), CAIRO_FORMAT_RGB24,
                                          picture->width, picture->height, picture->stride),
      cairo_surface_destroy);
  co_return Picture(gdk_pixbuf_get_from_surface(surface.get(), 0, 0, picture->width, picture->height), g_object_unref);
}

class SelfieDialog : public Component {
 public:
  explicit SelfieDialog(Close<Picture> close) : close_(std::move(close)) {
    setRoot(pictureDialog(texts.profileTakeSelfie, view_->root(), button_.id("capture"),
                          [close = close_] { close(std::nullopt); }));
    button_.focus();
    watch(root(), camera_, [this](const PreviewCameraState& look) {
      // Read before enabled() changes it. The button takes the focus only when it becomes usable
      // again; otherwise each new state would pull the keyboard away from the cross.
      const bool hadRested = !gtk_widget_get_sensitive(button_), canPress = look.failed || look.picture;
      button_.text(look.failed ? texts.commonRetry : texts.profileSelfieCapture);
      button_.enabled(canPress);
      if (canPress && hadRested) button_.focus();  // the cross has had the keyboard meanwhile
    });
  }

 private:
  Task<void> press() {
    // The same condition under which the watch offers a retry: the button can be pressed after a
    // failure, when there is no track to take from.
    if (!camera_->state().picture) {
      view_->retry();
      co_return;
    }
    const Picture picture = co_await takePicture(camera_->state().picture);
    // With no still the dialog stays open, and the camera is told to give up.
    picture ? close_(picture) : camera_->giveUp();
  }

  const Close<Picture> close_;
  const std::shared_ptr<PreviewCamera> camera_ = previewCameraProvider();
  OwnPicture* const view_ = new OwnPicture(texts.settings_cameraPreviewUnavailable, 0);
  const El button_ = appModalPrimaryButton(texts.profileSelfieCapture, [this] { return press(); });
};

}  // namespace

Future<std::optional<Picture>> showSelfieDialog(El context) {
  return showPictureDialog<Picture>(context, {460, 474},
                                    [](Close<Picture> close) { return make<SelfieDialog>(std::move(close)); });
}

}  // namespace app
