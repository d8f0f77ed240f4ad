#include "ui/widgets/room/stage_layout.h"

#include "ui/widgets/room/gallery_layout.h"

using namespace ui;

namespace app {

constexpr Size kThumbnail{211, 119};

StageLayout::StageLayout() {
  stage_ = row(0).expand(true, true);
  handle_ = iconButton(
                "chevron_right", texts.room_participants, "strip-handle", [this] { fold(); }, 20)
                .align(kFill, kFill)
                .id("strip-handle");
  people_ = column(kTileGap).align(kFill, kCenter);
  strip_ = scroll(people_).expand(false, true).css("strip");
  setRoot(row(0, {stage_, handle_, strip_}).css("stage-layout"));
}

void StageLayout::setStage(El content) { stage_.clear().add(content.expand(true, true)); }

void StageLayout::showStrip(const Participants& participants, const RoomScene& scene) {
  tiles_ = showTiles(people_, tiles_, participants, scene);
  for (size_t i = 0; i < tiles_.size(); ++i) {
    tiles_[i]->root().size(kThumbnail.width, kThumbnail.height);
    gtk_box_reorder_child(people_.as<GtkBox>(), tiles_[i]->root(), int(i));
  }
  handle_.visible(!tiles_.empty());
  strip_.visible(!tiles_.empty() && !folded_);
}

void StageLayout::fold() {
  folded_ = !folded_;
  handle_.icon(folded_ ? "chevron_left" : "chevron_right");
  strip_.visible(!folded_);
}

}  // namespace app
