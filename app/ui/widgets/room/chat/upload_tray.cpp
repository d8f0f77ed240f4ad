/*
 * Shows a row of tiles for files that are being uploaded or were pasted and not yet sent.
 * UploadTray::show() gets the whole draft each time, compares its files with those shown, and
 * builds new tiles only if the files differ. Then it hands each tile its phase, which changes just
 * the veil and the mark. files_ and tiles_ are kept in the same order, one tile for each file.
 */
#include "ui/widgets/room/chat/upload_tray.h"

#include <filesystem>

#include "providers/chat/chat_files.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/picture_file.h"
#include "ui/widgets/room/chat/picture_view.h"
#include "ui/widgets/settings/settings_widgets.h"

using namespace ui;

namespace app {

constexpr int kSide = 64;

/// Its picture, or its name; above it how far it is, or a cross to take it back.
class UploadTile : public Custom {
 public:
  UploadTile(const ChatUpload& upload, Action takeBack) {
    const std::string name = std::filesystem::path(upload.file).filename();
    clipRadius = 8;
    root().add(picture_->root());
    // A draft icon stands here until the picture is read, and stays if there is none.
    picture_->show(icon("draft", 24), {kSide, kSide});
    if (upload.mimeType.starts_with("image/")) {
      spawn(load(upload.file));
    } else {
      root().add(text(name, "upload-name").align(kFill, kEnd));
    }
    root().add({veil_.css("upload-veil"), mark_.align(kEnd, kEnd)});
    // Only a file that was merely pasted can be taken back. The cross is made here and never
    // later, so a file that starts uploading needs a new tile.
    if (upload.phase == ChatUpload::Phase::pasted)
      root().add(iconButton("close", texts.meeting_remove, "upload-back", std::move(takeBack), 12)
                     .label(texts.meeting_remove + (": " + name))
                     .id("take-back")
                     .align(kEnd, kStart));
    root().css("upload-tile").size(kSide, kSide).align(kStart, kCenter).tooltip(name).label(name);
  }

  void show(ChatUpload::Phase phase) {
    using enum ChatUpload::Phase;
    // Waiting has the veil with the spinner, done a check, failed a cross in its own style; a
    // pasted file has neither veil nor mark.
    const bool isFailed = phase == failed;
    veil_.visible(phase == waiting);
    mark_.icon(isFailed ? "close" : "check").css("failed", isFailed).visible(isFailed || phase == done);
  }

 private:
  // Takes the path by value: the upload it comes from may be gone by the time the reading is done.
  Task<void> load(std::string file) {
    // Asks for 4 * 64 = 256, more than the tile's side, so that there is enough to fill the square
    // on dense screens or with long pictures.
    const Picture picture = co_await readPicture(file, 4 * kSide);
    if (picture) picture_->show(picture, {kSide, kSide});
  }

  PictureView* const picture_ = new PictureView({kSide, kSide});
  const El veil_ = row(0, {spinner(20).expand().align(kCenter, kCenter)}), mark_ = icon("check", 12).css("upload-mark");
};

UploadTray::UploadTray(TakeBack takeBack)
    : takeBack_(std::move(takeBack)),
      uploading_(wholeCaption(texts.chat_uploading).css("secondary").align(kStart, kCenter)) {
  setRoot(
      scrollSideways(row(12, {row_.expand(false), uploading_})).css("upload-tray").id("upload-tray").visible(false));
}

void UploadTray::show(const ChatDraft& draft) {
  using enum ChatUpload::Phase;
  std::vector<ChatUpload> files = draft.uploads;
  // While a message is being edited, pasted files are left out; the uploads are shown all the
  // same.
  if (!draft.editing)
    for (const std::string& file : draft.pasted) files.push_back({file, mimeTypeOf(file), pasted});

  const auto isSame = [](const ChatUpload& one, const ChatUpload& other) {
    // Going from waiting to done or failed keeps the tile, so its picture isn't read again. Going
    // from pasted to any other phase doesn't, as the cross has to go.
    return one.file == other.file && (one.phase == pasted) == (other.phase == pasted);
  };
  // exchange() stores the new files and gives back the former ones for the comparison, so files_
  // is up to date, phases included, even if no tile is rebuilt.
  if (!std::ranges::equal(std::exchange(files_, files), files, isSame)) {
    row_.clear();
    tiles_.clear();
    for (const ChatUpload& file : files) {
      const auto takeBack = [this, path = file.file] { takeBack_(std::string(path)); };  // a copy, as the tile goes
      tiles_.push_back(new UploadTile(file, takeBack));
      row_.add(tiles_.back()->root());
    }
    root().visible(!files.empty());
    // The caption is for uploads alone: files that only wait to be sent show the tray without it.
    uploading_.visible(!draft.uploads.empty());
  }
  // Runs each time, as a phase can change while the tiles stay. By now tiles_ and files have the
  // same length.
  for (std::size_t i = 0; i < tiles_.size(); ++i) tiles_[i]->show(files[i].phase);
}

}  // namespace app
