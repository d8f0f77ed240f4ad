/*
 * Mirrors the state of a meeting's upload: hidden while no film is named, otherwise a percentage
 * with a bar, or the failure's own text in place of both.
 */
#include "ui/widgets/room/shared_media/upload_bar.h"

using namespace ui;

namespace app {

UploadBar::UploadBar(const std::string& meetingId) : upload_(sharedMediaUploadProvider(meetingId)) {
  // One button serves both outcomes: a press calls end() whether the upload runs or has failed,
  // and show() only changes its label.
  end_ = button(texts.commonCancel, "toast-action", [this] { upload_->end(); }).id("upload-end");
  const El film = column(4, {title_, row(8, {film_.expand(), percent_}), progress_});
  setRoot(row(16, {film.expand(), end_.align(kEnd, kCenter)}).css("upload-bar").id("upload-bar"));
  watch(root(), upload_, [this](const SharedMediaUploadState& upload) { show(upload); });
}

void UploadBar::show(const SharedMediaUploadState& upload) {
  const bool hasFailed = !upload.failure.empty();
  root().visible(!upload.film.empty());
  title_.text(hasFailed ? upload.failure : texts.room_sharedMediaUploading);
  film_.text(upload.film);
  percent_.text(std::to_string(upload.percent) + "%").visible(!hasFailed);
  gtk_progress_bar_set_fraction(progress_.as<GtkProgressBar>(), upload.percent / 100.);
  progress_.visible(!hasFailed);
  end_.text(hasFailed ? texts.commonClose : texts.commonCancel);
}

}  // namespace app
