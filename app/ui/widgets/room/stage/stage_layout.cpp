/*
 * Divides its area between a stage, a scrolling strip of tiles and a handle that folds the strip.
 * The window's shape picks one of three placements, which sets the strip's direction, its
 * scrolling and its thickness. refresh() decides which parts are visible whenever placement,
 * folding, fullscreen or the tiles change, and layout() then gives room only to the visible ones.
 */
#include "ui/widgets/room/stage/stage_layout.h"

#include "ui/theme/app_theme.h"
#include "ui/widgets/room/stage/gallery_layout.h"

using namespace ui;

namespace app {

constexpr int kHandle = 20;

StageLayout::StageLayout() {
  stage_ = row(0);
  handle_ =
      iconButton(
          "chevron_right", texts.room_participants, "strip-handle", [this] { isFolded_ = !isFolded_, refresh(); }, 20)
          .align(kFill, kFill)
          .id("strip-handle");
  strip_ = scroll(people_->root()).id("strip");
  gtk_scrolled_window_set_overlay_scrolling(strip_.as<GtkScrolledWindow>(), FALSE);  // the scroll bar tells of the rest
  root().css("stage-layout").add({stage_, handle_, strip_});
  const auto placeIn = [](Size window) {
    return isWideLayout(window) ? Strip::beside : window.height > window.width ? Strip::below : Strip::besideNarrow;
  };
  watch(root(), windowSize(), placeIn, [this](Strip place) {
    place_ = place;
    const bool isBelow = place == Strip::below;
    people_->setUpright(!isBelow);
    people_->root().align(isBelow ? kCenter : kFill, isBelow ? kFill : kCenter);
    people_->root().css("small-tiles", place == Strip::besideNarrow);
    // Scrolls only along the row of tiles; across it, they have to fit.
    gtk_scrolled_window_set_policy(strip_.as<GtkScrolledWindow>(), isBelow ? GTK_POLICY_AUTOMATIC : GTK_POLICY_NEVER,
                                   isBelow ? GTK_POLICY_NEVER : GTK_POLICY_AUTOMATIC);
    refresh();
  });
  watch(root(), fullscreen_, [this](bool is) {
    root().css("whole-screen", is);
    refresh();
  });
}

void StageLayout::setStage(El content) { stage_.clear().add(content.expand(true, true)); }

void StageLayout::showStrip(const Participants& participants, const RoomScene& scene) {
  people_->show(participants, scene);
  refresh();
}

void StageLayout::showPeopleLarge(bool areLarge) {
  areLarge_ = areLarge;
  // Only the strip's thickness changes, not what is visible, so refresh() is not needed.
  gtk_widget_queue_resize(root());
}

void StageLayout::refresh() {
  // Folding counts only beside the stage, where the handle can undo it. A folded strip therefore
  // shows again in a narrow window, and isFolded_ is kept for when it widens.
  const bool isThere = !people_->isEmpty() && !fullscreen_->state(), canFold = place_ == Strip::beside;
  handle_.visible(isThere && canFold).icon(isFolded_ ? "chevron_left" : "chevron_right");
  strip_.visible(isThere && !(isFolded_ && canFold));
}

/// How thick the strip is in a layout of this size.
int StageLayout::thickness(Size area) const {
  if (place_ == Strip::below) return 90;
  // Large people get 38 % of the width within limits: 380 of 1000, but 240 of 600 and 520 of 1600.
  const int width = place_ == Strip::besideNarrow ? 120 : areLarge_ ? std::clamp(area.width * 38 / 100, 240, 520) : 211;
  return people_->uprightWidth(width, area.height);
}

void StageLayout::layout(const GtkAllocation& area) {
  GtkAllocation left = area;
  const auto take = [&](El part, int extent, int gap) {
    // A hidden part takes neither room nor gap, so the stage grows into it.
    if (!gtk_widget_get_visible(part)) return;
    GtkAllocation box = left;
    if (place_ == Strip::below) {
      box.height = extent;
      left.height = std::max(0, left.height - extent - gap);
      // left is already shortened here, so the box starts after the stage and the gap.
      box.y = left.y + left.height + gap;
    } else {
      box.width = extent;
      left.width = std::max(0, left.width - extent - gap);
      // From right to left the strip keeps the left edge and the rest moves over instead.
      if (rtl())
        left.x += extent + gap;
      else
        box.x = left.x + left.width + gap;
    }
    gtk_widget_size_allocate(part, &box);
  };
  // The order matters: the strip takes the outer edge, the handle comes between it and the stage,
  // and the stage gets what is left.
  take(strip_, thickness({area.width, area.height}), kTileGap);
  take(handle_, kHandle, 0);
  gtk_widget_size_allocate(stage_, &left);
}

}  // namespace app
