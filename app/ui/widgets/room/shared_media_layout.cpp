/*
 * Sets a banner with title and stop button above a stage that holds the shared video. Whether the
 * button shows depends on the states of the media, the room and the co-hosts, so a change in any
 * of the three runs showBanner().
 */
#include "ui/widgets/room/shared_media_layout.h"

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

SharedMediaLayout::SharedMediaLayout(std::string meetingId) : media_(sharedMediaNotifierProvider(meetingId)) {
  title_ = text("", "video-title");
  stop_ = pressable(row(6, {icon("stop-fill", 18), text(texts.room_sharedMediaStop)}), texts.room_sharedMediaStop,
                    "video-stop", [this] { stop(); })
              .id("video-stop");
  const El banner = row(8, {icon("smart_display", 18), title_.expand(), stop_}).css("video-banner");
  // The id may be moved away only here: media_ was already made from it in the initializer.
  layout_->setStage(make<SharedMediaView>(std::move(meetingId)));
  setRoot(column(0, {banner, layout_->root().expand(true, true)}).css("video-layout"));
  // The new value is ignored, as showBanner() reads all three states itself.
  const auto changed = [this](auto&&) { showBanner(); };
  watch(root(), media_, changed);
  watch(root(), room_, changed);
  watch(root(), coHosts_, changed);
}

void SharedMediaLayout::show(const RoomScene& scene) { layout_->showStrip(scene.participants, scene); }

void SharedMediaLayout::showBanner() {
  const auto& session = media_->state().session;
  const std::string title = session ? session->title.value_or("") : "";
  title_.text(title.empty() ? texts.room_sharedMediaBanner : title);
  stop_.visible(mayStop(media_->state(), room_->state(), coHosts_->state()));
}

void SharedMediaLayout::stop() {
  if (!media_->stop()) showAppToast(root(), texts.room_youAreOffline);
}

}  // namespace app
