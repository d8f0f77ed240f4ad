/*
 * Asks for a video by link or as a file, and starts it for the meeting. check() takes a link
 * through parsing and the question whether it can be embedded to startYoutube(); chooseFile()
 * takes a file through isFilm() to the upload. Both close the dialog with true once that is done,
 * and otherwise leave it open with an error beside their own input.
 */
#include "ui/widgets/room/shared_media/play_video_dialog.h"

#include "core/utils/hand_over.h"
#include "providers/room/shared_media_upload.h"
#include "services/video_site.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {
namespace {

/// A link, or a file of the user's own. For a link the dialog stays until the video begins: first the client asks
/// whether it may be shown here, and then it tells everybody.
class VideoChoice : public Component {
 public:
  VideoChoice(const std::string& meetingId, Close<bool> close)
      : media_(sharedMediaNotifierProvider(meetingId)),
        upload_(sharedMediaUploadProvider(meetingId)),
        close_(std::move(close)) {
    const auto start = [this] { return check(); };
    start_ = appModalPrimaryButton(texts.room_sharedMediaStart, start).id("video-start");
    const El link = halves(14, appModalSecondaryButton([this] { close_(std::nullopt); }), start_);
    const El file = button(texts.profileChooseFile, "quiet", [this] { return chooseFile(); }).id("video-file");
    setRoot(appModal(
        {.title = texts.room_sharedMediaDialogTitle,
         .content = column(16, {field_->root(), link, divider(), column(4, {file.align(kCenter), fileError_})})}));
    field_->onSubmit(start);
  }

 private:
  Task<void> check() {
    // The Enter key in the field comes here as well as the button, so the flag keeps a second
    // check from starting while the first one waits.
    if (checking_) co_return;
    const auto id = SharedMediaSession::parseYoutubeId(field_->value());
    if (!id) co_return field_->setError(texts.room_sharedMediaInvalidUrl);
    setBusy(start_, checking_ = true);
    const auto status = co_await checkYoutubeEmbeddable(*id);
    // Freed before the answer is looked at, so that after any of the errors below the user can try
    // again.
    setBusy(start_, checking_ = false);
    if (status == YoutubeEmbedStatus::blocked) co_return field_->setError(texts.room_sharedMediaEmbedBlockedHost);
    if (status == YoutubeEmbedStatus::unavailable) co_return field_->setError(texts.room_sharedMediaVideoUnavailable);
    if (!media_->startYoutube(*id)) co_return field_->setError(texts.room_youAreOffline);
    close_(true);
  }

  Task<void> chooseFile() {
    const std::string file = co_await chooseFilm();
    // Nothing was chosen. An error from an earlier file stays, as it is hidden only once there is
    // a new one to judge.
    if (file.empty()) co_return;
    fileError_.visible(false);
    if (co_await isFilm(file)) {
      upload_->begin(file);
      close_(true);
    } else {
      fileError_.visible(true);
    }
  }

  const std::shared_ptr<SharedMediaController> media_;
  const std::shared_ptr<SharedMediaUpload> upload_;
  const Close<bool> close_;
  TextField* field_ = new TextField({.id = "video-link",
                                     .label = texts.room_sharedMediaDialogTitle,
                                     .hint = texts.room_sharedMediaUrlHint,
                                     .caption = TextFieldOptions::Caption::none});
  El start_;
  const El fileError_ = paragraph(texts.room_sharedMediaFileUnavailable, "field-error").centered().visible(false);
  bool checking_ = false;
};

}  // namespace

void playVideoForAll(GtkWidget* context, const std::string& meetingId) {
  // The answer can be dropped, because VideoChoice has already started the video or the upload
  // when it closes with true.
  std::ignore =
      showAppModal<bool>(context, [&](Close<bool> close) { return make<VideoChoice>(meetingId, std::move(close)); });
}

}  // namespace app
