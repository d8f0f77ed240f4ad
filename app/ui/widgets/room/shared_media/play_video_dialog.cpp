#include "ui/widgets/room/shared_media/play_video_dialog.h"

#include "providers/room/shared_media_provider.h"
#include "services/video_site.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {
namespace {

/// Stays until the video plays: first it must be known that everybody may see it here, and then told them.
class VideoLink : public Component {
 public:
  VideoLink(const std::string& meetingId, Close<bool> close)
      : media_(sharedMediaNotifierProvider(meetingId)), close_(std::move(close)) {
    const auto start = [this] { return check(); };
    start_ = appModalPrimaryButton(texts.room_sharedMediaStart, start).id("video-start");
    setRoot(appModal({.title = texts.room_sharedMediaDialogTitle,
                      .content = field_->root(),
                      .actions = {appModalSecondaryButton([this] { close_(std::nullopt); }), start_}}));
    field_->onSubmit(start);
  }

 private:
  Task<void> check() {
    if (checking_) co_return;
    const auto id = SharedMediaSession::parseYoutubeId(field_->value());
    if (!id) co_return field_->setError(texts.room_sharedMediaInvalidUrl);
    checking_ = true;
    const auto status = co_await checkYoutubeEmbeddable(*id);
    checking_ = false;
    if (status == YoutubeEmbedStatus::blocked) co_return field_->setError(texts.room_sharedMediaEmbedBlockedHost);
    if (status == YoutubeEmbedStatus::unavailable) co_return field_->setError(texts.room_sharedMediaVideoUnavailable);
    if (!media_->startYoutube(*id)) co_return field_->setError(texts.room_youAreOffline);
    close_(true);
  }

  const std::shared_ptr<SharedMediaController> media_;
  const Close<bool> close_;
  TextField* field_ = new TextField({.id = "video-link",
                                     .label = texts.room_sharedMediaDialogTitle,
                                     .hint = texts.room_sharedMediaUrlHint,
                                     .caption = TextFieldOptions::Caption::none});
  El start_;
  bool checking_ = false;
};

}  // namespace

void playVideoForAll(GtkWidget* context, const std::string& meetingId) {
  std::ignore =
      showAppModal<bool>(context, [&](Close<bool> close) { return make<VideoLink>(meetingId, std::move(close)); });
}

}  // namespace app
