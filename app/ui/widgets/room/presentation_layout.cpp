/*
 * Puts a shared screen on the stage, with the sharer's name and a notice about a slow connection
 * on top, and the participants in a strip. The scene must have a sharer, as show uses it
 * unchecked; RoomBody calls it only then.
 */
#include "ui/widgets/room/presentation_layout.h"

using namespace ui;

namespace app {

PresentationLayout::PresentationLayout() { setRoot(layout_->root()); }

void PresentationLayout::show(const RoomScene& scene) {
  // Another sid gets a new view, chip and notice, and the same one only updates them.
  if (std::exchange(sharer_, scene.sharer->sid) != scene.sharer->sid) {
    screen_ = new ScreenShareView;
    name_ = text("");
    gtk_label_set_max_width_chars(name_.as<GtkLabel>(), 36);
    slow_ =
        row(8, {icon("signal_cellular_connected_no_internet_0_bar", 16), paragraph(texts.room_screenShareLowBandwidth)})
            .css("slow-notice")
            .align(kCenter, kEnd)
            .id("slow-connection");
    screen_->root().add(
        {row(6, {icon("present_to_all", 14), name_}).css("sharer-chip").align(kStart, kStart).id("sharer"), slow_});
    layout_->setStage(screen_->root());
  }
  screen_->show(*scene.sharer);
  name_.text(displayNameOf(*scene.sharer));
  // The first of everybody decides about the notice. An empty list counts as unknown, which hides
  // it, and so does a share of the user's own.
  const auto quality = scene.everybody.empty() ? media::ConnectionQuality::unknown : scene.everybody.front()->quality;
  slow_.visible(!scene.sharer->isLocal &&
                (quality == media::ConnectionQuality::poor || quality == media::ConnectionQuality::lost));
  layout_->showStrip(scene.participants, scene);
}

}  // namespace app
