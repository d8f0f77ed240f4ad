/*
 * Puts the shared video on the stage, with a banner above it that names it and lets those who may
 * stop it. News of the video goes to openVideo(), which makes a new view only when one is needed,
 * and then to the banner. Changes of the room or its co-hosts reach the banner alone, as they bear
 * on who may stop.
 */
#include "ui/widgets/room/shared_media/shared_media_layout.h"

#include "ui/widgets/common/common.h"

using namespace ui;

namespace app {

SharedMediaLayout::SharedMediaLayout(std::string meetingId) : meetingId_(std::move(meetingId)) {
  stop_ = pressable(row(6, {icon("stop-fill", 18), text(texts.room_sharedMediaStop)}), texts.room_sharedMediaStop,
                    "video-stop", [this] { stop(); })
              .id("video-stop");
  const El banner = row(8, {icon("smart_display", 18), title_.expand(),
                            fullscreenButton("video-fullscreen").align(kFill, kCenter), stop_})
                        .css("video-banner");
  setRoot(column(0, {banner, layout_->root().expand(true, true)}).css("video-layout"));
  watch(root(), fullscreenModeProvider(), [this](bool isFull) { root().css("whole-screen", isFull); });
  watch(root(), media_, [this](auto&&) { openVideo(), showBanner(); });
  watch(root(), room_, [this](auto&&) { showBanner(); });
  watch(root(), coHosts_, [this](auto&&) { showBanner(); });
}

void SharedMediaLayout::show(const RoomScene& scene) { layout_->showStrip(scene.participants, scene); }

void SharedMediaLayout::openVideo() {
  const auto& media = media_->state();
  if (!media.session) return;
  const SharedMediaSession& session = *media.session;
  // For a viewer this is the provider and the id; for the controller " controls 2" follows, say,
  // at the second start. So a view is also replaced when control changes hands or the controller
  // starts the same video again.
  const std::string video = session.provider + session.sourceId +
                            (media.isLocalController() ? " controls " + std::to_string(media.starts) : "");
  const bool isAnother = std::exchange(video_, video) != video;
  // Somebody who couldn't play it tries again when it begins anew.
  const bool begins = std::exchange(toldAt_, session.anchorTsMs) != session.anchorTsMs && session.positionMs == 0;
  if (!isAnother && !(begins && view_->hasFailed())) return;
  layout_->setStage(column(0));  // the former one ends first
  // The mute belongs to the layout, so it carries over from one view to the next.
  view_ = new SharedMediaView(meetingId_, muted_);
  layout_->setStage(make<FullscreenStage>(view_->root()));
}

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
