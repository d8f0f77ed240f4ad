/*
 * Gets a picture from the camera or a file, lets the user crop it and encodes the result.
 * pickAndCropAvatar() goes from source to picture to crop, and an empty vector ends the chain at
 * the step that gave nothing. changeProfilePicture() adds the upload and shows its outcome,
 * whereas uploadAvatar() only returns it.
 */
#include "ui/widgets/profile/avatar_picker.h"

#include "core/utils/hand_over.h"
#include "services/api_error_text.h"
#include "ui/widgets/common/busy_cover.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/picture_file.h"
#include "ui/widgets/profile/crop_area.h"
#include "ui/widgets/profile/picture_dialog.h"
#include "ui/widgets/profile/selfie_dialog.h"

using namespace ui;

namespace app {

namespace {

constexpr int kLongestSide = 1280, kAvatarSide = 512;

// A picture without an alpha channel becomes a JPEG; one with alpha becomes a PNG, because JPEG
// can't hold transparency.
std::vector<std::uint8_t> encoded(const Picture& picture) {
  char* bytes = nullptr;
  gsize size = 0;
  const bool isOpaque = !gdk_pixbuf_get_has_alpha(picture.get());
  // Keys and values go in two parallel arrays, each ended by null. The key must fit the format:
  // "quality" belongs to JPEG, "compression" to PNG.
  const char* option[] = {isOpaque ? "quality" : "compression", nullptr};
  const char* value[] = {isOpaque ? "90" : "6", nullptr};
  gdk_pixbuf_save_to_bufferv(picture.get(), &bytes, &size, isOpaque ? "jpeg" : "png", const_cast<char**>(option),
                             const_cast<char**>(value), nullptr);
  // The caller has to free the buffer, which happens after the vector has copied it. If saving
  // fails, bytes is null and size 0, so the result is empty.
  const std::unique_ptr<char, void (*)(gpointer)> owned(bytes, g_free);
  return {bytes, bytes + size};
}

enum class Source { camera, file };

Task<std::optional<Source>> askForSource(El context, El anchor) {
  const std::vector<MenuItem<Source>> sources = {{Source::camera, texts.profileTakeSelfie, "photo_camera"},
                                                 {Source::file, texts.profileChooseFile, "image"}};
  // Without an anchor, as from changeProfilePicture(), or in a narrow layout, the same sources
  // appear in a modal instead.
  if (anchor && isWideLayout()) co_return co_await showAnchoredMenu(anchor, sources);
  co_return co_await showAppModal<Source>(context, [&](Close<Source> close) {
    const El list = column(0);
    for (const auto& [source, label, icon, look] : sources)
      list.add(detail::menuRow(label, icon, look, [close, source] { close(source); }));
    return list;
  });
}

Task<std::vector<std::uint8_t>> cropped(El context, Picture picture) {
  const auto photo = co_await showPictureDialog<Picture>(context, {460, 560}, [&](Close<Picture> close) {
    auto* area = new CropArea(picture);
    // Cuts only when pressed, so the position and zoom of that moment count.
    const El use = appModalPrimaryButton(texts.profileUsePhoto, [=] { close(area->cropped(kAvatarSide)); });
    area->root().focus();
    return pictureDialog(texts.profileCropTitle, column(0, {area->root().expand(true, true), area->slider()}),
                         {use.id("use-photo")}, [close] { close(std::nullopt); });
  });
  co_return photo ? encoded(*photo) : std::vector<std::uint8_t>();
}

}  // namespace

Task<std::vector<std::uint8_t>> pickAndCropAvatar(Component& asking, El anchor) {
  const auto source = co_await askForSource(asking.root(), anchor);
  if (!source) co_return {};
  if (source == Source::camera) {
    const auto selfie = co_await showSelfieDialog(asking.root());
    if (!selfie) co_return {};
    co_return co_await cropped(asking.root(), *selfie);
  }
  const std::string file = co_await choosePicture();
  if (file.empty()) co_return {};
  const Picture picture = co_await readPicture(file, kLongestSide);
  // Choosing no file ends quietly, but a file that gives no picture is reported; otherwise nothing
  // would seem to happen.
  if (!picture) {
    showAppToast(asking.root(), texts.profileCropFailed);
    co_return {};
  }
  co_return co_await cropped(asking.root(), picture);
}

Task<Result<>> uploadAvatar(std::vector<std::uint8_t> picture) {
  // Found from the bytes, since the encoder may have written either format. A type that is neither
  // PNG nor WebP gets the ending "jpg".
  const std::string type = detectImageContentType(picture);
  const std::string ending = type == "image/png" ? "png" : type == "image/webp" ? "webp" : "jpg";
  return authNotifierProvider()->uploadAvatar({picture.begin(), picture.end()}, type, "avatar." + ending);
}

Task<void> changeProfilePicture(Component& asking) {
  auto picture = co_await pickAndCropAvatar(asking);
  if (picture.empty()) co_return;
  // Taken after the cropping and held to the end of the coroutine, so that it spans the upload.
  const auto cover = coverWindow(asking.root());
  const auto uploaded = co_await uploadAvatar(std::move(picture));
  showAppToast(asking.root(), uploaded ? texts.profileUpdatedSuccess : apiErrorText(uploaded.error()));
}

}  // namespace app
