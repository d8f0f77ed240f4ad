#include "ui/widgets/profile/avatar_picker.h"

#include "core/utils/hand_over.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/profile/crop_area.h"

using namespace ui;

namespace app {

namespace {

constexpr int kLongestSide = 1280, kAvatarSide = 512;

std::vector<std::uint8_t> encoded(const Picture& picture) {
  char* bytes = nullptr;
  gsize size = 0;
  const bool isOpaque = !gdk_pixbuf_get_has_alpha(picture.get());
  const char* option[] = {isOpaque ? "quality" : "compression", nullptr};
  const char* value[] = {isOpaque ? "90" : "6", nullptr};
  gdk_pixbuf_save_to_bufferv(picture.get(), &bytes, &size, isOpaque ? "jpeg" : "png", const_cast<char**>(option),
                             const_cast<char**>(value), nullptr);
  const std::unique_ptr<char, void (*)(gpointer)> owned(bytes, g_free);
  return {bytes, bytes + size};
}

/// Null if it is none, or can't be read.
Task<Picture> readPicture(std::string file) {
  auto content = co_await inBackground([file] {
    char* bytes = nullptr;
    gsize size = 0;
    g_file_get_contents(file.c_str(), &bytes, &size, nullptr);
    const std::unique_ptr<char, void (*)(gpointer)> owned(bytes, g_free);
    return std::vector<std::uint8_t>(bytes, bytes + size);
  });
  co_return co_await decodePicture(std::move(content), kLongestSide);
}

enum class Source { camera, file };

Task<std::optional<Source>> askForSource(El context, El anchor) {
  const std::vector<MenuItem<Source>> sources = {{Source::file, texts.profileChooseFile, "image"}};
  if (isWideLayout()) co_return co_await showAnchoredMenu(anchor, sources);
  co_return co_await showAppModal<Source>(context, [&](Close<Source> close) {
    const El list = column(0);
    for (const auto& [source, label, icon, look] : sources)
      list.add(detail::menuRow(label, icon, look, [close, source] { close(source); }));
    return list;
  });
}

/// Closed by Escape, but not by a slip beside it.
template <class T, class Build>
Future<std::optional<T>> showPictureDialog(El context, Build build) {
  const auto place = [](Size window, El) {
    const int width = std::min(460, window.width), height = std::min(560, window.height);
    return Rect{(window.width - width) / 2, (window.height - height) / 2, width, height};
  };
  return ask<T>(context, build, {.place = place, .barrier = "dim", .besideDismisses = false});
}

El pictureDialog(const std::string& title, El picture, const std::vector<El>& actions, Action cancel) {
  const El cross = iconButton("close", texts.commonClose, "", cancel, 20).id("close-picture");
  const El header = row(8, {text(title, "subtitle").expand(), cross.align(kEnd, kCenter)}).css("picture-header");
  const El buttons = row(12, {spacer(), appModalSecondaryButton(std::move(cancel))}).css("picture-actions");
  return column(0, {header, divider(), picture.expand(true, true), buttons.add(actions).expand(true, false)})
      .css("modal")
      .role(ATK_ROLE_DIALOG)
      .label(title);
}

Task<std::vector<std::uint8_t>> cropped(El context, Picture picture) {
  const auto photo = co_await showPictureDialog<Picture>(context, [&](Close<Picture> close) {
    auto* area = new CropArea(picture);
    const El use = appModalPrimaryButton(texts.profileUsePhoto, [=] { close(area->cropped(kAvatarSide)); });
    area->root().focus();
    return pictureDialog(texts.profileCropTitle, column(0, {area->root().expand(true, true), area->slider()}),
                         {use.id("use-photo")}, [close] { close(std::nullopt); });
  });
  co_return photo ? encoded(*photo) : std::vector<std::uint8_t>();
}

}  // namespace

Task<std::vector<std::uint8_t>> pickAndCropAvatar(El context, El anchor) {
  const auto source = co_await askForSource(context, anchor);
  if (!source) co_return {};
  const std::string file = co_await choosePicture();
  if (file.empty()) co_return {};
  const Picture picture = co_await readPicture(file);
  if (!picture) {
    showAppToast(context, texts.profileCropFailed);
    co_return {};
  }
  co_return co_await cropped(context, picture);
}

Task<Result<>> uploadAvatar(std::vector<std::uint8_t> picture) {
  const std::string type = detectImageContentType(picture);
  const std::string ending = type == "image/png" ? "png" : type == "image/webp" ? "webp" : "jpg";
  return authNotifierProvider()->uploadAvatar({picture.begin(), picture.end()}, type, "avatar." + ending);
}

}  // namespace app
