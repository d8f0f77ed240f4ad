/*
 * Sets a large stage and a strip of participant tiles in one box, and turns that box with the
 * shape of the window. Changes of the window or of fullscreen, the fold button and new tiles all
 * end in refresh. It alone sets the tiles' size and whether strip and handle are visible, from
 * tiles_, the fold, the orientation and fullscreen.
 */
#include "ui/widgets/room/stage_layout.h"

#include "ui/theme/app_theme.h"
#include "ui/widgets/room/gallery_layout.h"

using namespace ui;

namespace app {

constexpr Size kBeside{211, 119}, kBelow{160, 90};

StageLayout::StageLayout() {
  stage_ = row(0).expand(true, true);
  handle_ =
      iconButton(
          "chevron_right", texts.room_participants, "strip-handle", [this] { isFolded_ = !isFolded_, refresh(); }, 20)
          .align(kFill, kFill)
          .id("strip-handle");
  people_ = column(kTileGap);
  strip_ = scroll(people_);
  setRoot(row(0, {stage_, handle_, strip_}).css("stage-layout"));
  const auto isPortrait = [](Size window) { return !isWideLayout(window) && window.height > window.width; };
  watch(root(), windowSize(), isPortrait, [this](bool is) { arrange(is); });
  watch(root(), fullscreen_, [this](bool is) {
    root().css("whole-screen", is);
    refresh();
  });
}

void StageLayout::arrange(bool isBelow) {
  isBelow_ = isBelow;
  const auto turn = [](El box, bool upright) {
    gtk_orientable_set_orientation(box.as<GtkOrientable>(),
                                   upright ? GTK_ORIENTATION_VERTICAL : GTK_ORIENTATION_HORIZONTAL);
  };
  turn(root(), isBelow);
  // The tiles run across the direction of the root box: in a column beside the stage, in a row
  // below it.
  turn(people_, !isBelow);
  people_.align(isBelow ? kCenter : kFill, isBelow ? kFill : kCenter);
  strip_.expand(isBelow, !isBelow).css("strip", !isBelow).css("strip-below", isBelow);
  gtk_scrolled_window_set_policy(strip_.as<GtkScrolledWindow>(), isBelow ? GTK_POLICY_AUTOMATIC : GTK_POLICY_NEVER,
                                 isBelow ? GTK_POLICY_NEVER : GTK_POLICY_AUTOMATIC);
  refresh();
}

void StageLayout::setStage(El content) { stage_.clear().add(content.expand(true, true)); }

void StageLayout::showStrip(const Participants& participants, const RoomScene& scene) {
  tiles_ = showTiles(people_, tiles_, participants, scene);
  // Puts the box's children in the order of tiles_, whatever order they stood in before.
  for (size_t i = 0; i < tiles_.size(); ++i) gtk_box_reorder_child(people_.as<GtkBox>(), tiles_[i]->root(), int(i));
  refresh();
}

void StageLayout::refresh() {
  const Size tile = isBelow_ ? kBelow : kBeside;
  for (ParticipantTile* each : tiles_) each->root().size(tile.width, tile.height);
  const bool isThere = !tiles_.empty() && !fullscreen_->state();
  handle_.visible(isThere && !isBelow_).icon(isFolded_ ? "chevron_left" : "chevron_right");
  // The fold counts only beside the stage. Below it the handle is hidden, so a strip folded
  // earlier would have no button to bring it back.
  strip_.visible(isThere && (!isFolded_ || isBelow_));
}

}  // namespace app
