/*
 * Builds the stage for a shared screen and keeps what surrounds it up to date. A new sharer gets a
 * new stage; later scenes for the same one only refresh its elements. The form depends on the
 * width of the window and on fullscreen mode, and is worked out anew when either changes or a
 * stage is built.
 */
#include "ui/widgets/room/screen_share/presentation_layout.h"

#include "ui/theme/app_theme.h"
#include "ui/widgets/room/screen_share/share_diagnostics.h"

using namespace ui;

namespace app {

PresentationLayout::PresentationLayout() {
  setRoot(column(0, {banner_->root(), layout_->root().expand(true, true)}));
  followLayout(root(), [this](bool) { showForm(); });
  watch(root(), fullscreenModeProvider(), [this](bool) { showForm(); });
  watch(root(), screenSharePrefsProvider(), &ScreenSharePrefs::sideBySide,
        [this](bool is) { layout_->showPeopleLarge(is); });
}

// One of three names the sharer at a time: the footer in fullscreen, else the chip in a wide
// window, else the banner.
void PresentationLayout::showForm() {
  const bool isFull = fullscreenModeProvider()->state();
  banner_->root().visible(!isFull && !isWideLayout());
  // The chip and the footer are made together with the screen, so before the first sharer there is
  // nothing more to set.
  if (!screen_) return;
  chip_.visible(!isFull && isWideLayout());
  footer_->root().visible(isFull);
}

void PresentationLayout::putOnStage(const media::Participant& sharer) {
  screen_ = new ScreenShareView;
  name_ = text("");
  gtk_label_set_max_width_chars(name_.as<GtkLabel>(), 36);
  const El notice =
      row(8, {icon("signal_cellular_connected_no_internet_0_bar", 16), paragraph(texts.room_screenShareLowBandwidth)})
          .css("slow-notice")
          .id("slow-connection");
  slow_ = El(gtk_revealer_new()).add(notice).align(kCenter, kEnd);
  gtk_revealer_set_transition_type(slow_.as<GtkRevealer>(), GTK_REVEALER_TRANSITION_TYPE_CROSSFADE);
  gtk_revealer_set_transition_duration(slow_.as<GtkRevealer>(), 200);
  screen_->root().add(slow_);
  hand_ = row(0, {icon("back_hand-fill", 15).align(kCenter, kCenter).expand(true, true)})
              .css("tile-hand")
              .id("sharer-hand");
  chip_ = row(6, {icon("present_to_all", 14), name_}).css("sharer-chip").align(kStart, kStart).id("sharer");
  const El marks = row(6, {chip_, hand_.align(kStart, kCenter).expand(false, false)}).css("sharer-marks");
  screen_->root().add(marks.align(kStart, kStart));  // on the whole screen, the hand stays when the controls go
  const El header = row(0, {spacer(), fullscreenButton("fullscreen-button")});
  footer_ = new ScreenShareBanner;
  const El stage = make<FullscreenStage>(screen_->root(), header, footer_->root());
  screen_->zoomWith(stage);
  make<ShareDiagnostics>(screen_->root(), sharer.identity);
  layout_->setStage(stage);
  // The chip and the footer are new, and no change of width or mode will come to set them.
  showForm();
}

void PresentationLayout::show(const RoomScene& scene) {
  // Stores the new sid while it compares the old one. This has to come first: the lines below use
  // elements that only `putOnStage` makes.
  if (std::exchange(sharer_, scene.sharer->sid) != scene.sharer->sid) putOnStage(*scene.sharer);
  banner_->show(*scene.sharer, scene.participants);
  // An empty list hides the speaker and the number of people in the footer.
  footer_->show(*scene.sharer, {});
  screen_->show(*scene.sharer);
  name_.text(displayNameOf(*scene.sharer));
  hand_.visible(scene.raisedHands.contains(scene.sharer->identity));
  // The first of everybody is the user, so this is the quality of the user's own connection.
  const auto quality = scene.everybody.empty() ? media::ConnectionQuality::unknown : scene.everybody.front()->quality;
  const bool isSlow = quality == media::ConnectionQuality::poor || quality == media::ConnectionQuality::lost;
  gtk_revealer_set_reveal_child(slow_.as<GtkRevealer>(), isSlow && !scene.sharer->isLocal);
  layout_->showStrip(scene.participants, scene);
}

}  // namespace app
