#include "ui/widgets/room/chat/upload_tray.h"

#include <filesystem>

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/picture_file.h"
#include "ui/widgets/room/chat/picture_view.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

constexpr int kSide = 64;

/// Its picture, or its name; above it how far it is.
class UploadTile : public Custom {
 public:
  explicit UploadTile(const ChatUpload& upload) {
    const std::string name = std::filesystem::path(upload.file).filename();
    clipRadius = 8;
    root().add(picture_->root());
    picture_->show(icon("draft", 24), {kSide, kSide});
    if (upload.mimeType.starts_with("image/")) {
      spawn(load(upload.file));
    } else {
      root().add(text(name, "upload-name").align(kFill, kEnd));
    }
    root().add({veil_.css("upload-veil"), mark_.align(kEnd, kEnd)});
    root().css("upload-tile").size(kSide, kSide).align(kStart, kCenter).tooltip(name).label(name);
  }

  void show(ChatUpload::Phase phase) {
    const bool isFailed = phase == ChatUpload::Phase::failed, isWaiting = phase == ChatUpload::Phase::waiting;
    veil_.visible(isWaiting);
    mark_.icon(isFailed ? "close" : "check").css("failed", isFailed).visible(!isWaiting);
  }

 private:
  Task<void> load(std::string file) {
    const Picture picture = co_await readPicture(file, 4 * kSide);
    if (picture) picture_->show(picture, {kSide, kSide});
  }

  PictureView* const picture_ = new PictureView({kSide, kSide});
  const El veil_ = row(0, {spinner(20).expand().align(kCenter, kCenter)}), mark_ = icon("check", 12).css("upload-mark");
};

UploadTray::UploadTray() {
  const El line =
      row(12, {row_.expand(false), wholeCaption(texts.chat_uploading).css("secondary").align(kStart, kCenter)});
  setRoot(scrollSideways(line).css("upload-tray").id("upload-tray").visible(false));
}

void UploadTray::show(const std::vector<ChatUpload>& uploads) {
  std::vector<std::string> files;
  for (const ChatUpload& upload : uploads) files.push_back(upload.file);
  if (std::exchange(files_, files) != files) {
    row_.clear();
    tiles_.clear();
    for (const ChatUpload& upload : uploads) row_.add((tiles_.emplace_back(new UploadTile(upload)))->root());
    root().visible(!files.empty());
  }
  for (std::size_t i = 0; i < tiles_.size(); ++i) tiles_[i]->show(uploads[i].phase);
}

}  // namespace app
