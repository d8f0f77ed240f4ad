#include "ui/widgets/room/shared_media/play_video_dialog.h"

#include "providers/room/shared_media_provider.h"
#include "services/video_site.h"
#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {
namespace {

/// Closes with the video's id once it is known that everybody may see it here.
class VideoLink : public Component {
 public:
  explicit VideoLink(Close<std::string> close) : close_(std::move(close)) {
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
    close_(*id);
  }

  const Close<std::string> close_;
  TextField* field_ = new TextField({.id = "video-link",
                                     .label = texts.room_sharedMediaDialogTitle,
                                     .hint = texts.room_sharedMediaUrlHint,
                                     .caption = TextFieldOptions::Caption::none});
  El start_;
  bool checking_ = false;
};

}  // namespace

Task<void> playVideoForAll(Component& owner, std::string meetingId) {
  const auto ask = [](Close<std::string> close) { return make<VideoLink>(std::move(close)); };
  const auto id = co_await showAppModal<std::string>(owner.root(), ask);
  if (!id) co_return;
  if (!sharedMediaNotifierProvider(meetingId)->startYoutube(*id)) showAppToast(owner.root(), texts.room_youAreOffline);
}

}  // namespace app
