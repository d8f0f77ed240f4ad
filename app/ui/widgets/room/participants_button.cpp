/*
 * Shows the participants button of the meeting's bar, with rings behind it while somebody waits
 * and a chevron beside it that copies the invite link. Changes of the panels, the waiting list and
 * the room all lead to one refresh, which reads the three states anew, so it doesn't matter which
 * of them has changed.
 */
#include "ui/widgets/room/participants_button.h"

#include <cmath>
#include <numbers>

#include "providers/room/meeting_invitation.h"
#include "ui/widgets/common/clipboard.h"

using namespace ui;

namespace app {

namespace {

/// Rings that spread around the button, a new one every 800 ms. One that stands still for who wants no animations.
class KnockPulse : public Custom {
 public:
  KnockPulse() { root().css("knock-pulse").id("knock-pulse"); }

 protected:
  void draw(cairo_t* cr, Size size) override {
    constexpr double kPeriod = 1.6;
    const double phase = std::fmod(time_.seconds(), kPeriod) / kPeriod;
    // Two rings half a period apart: at 0.4 s the phase is .25 and they stand at .25 and .75; at
    // 1.2 s it is .75 and the other wraps round to .25.
    for (const double t : time_.runs() ? std::vector{phase, std::fmod(phase + .5, 1)} : std::vector{.55}) {
      cairo_set_source_rgba(cr, .992, .694, .224, .55 * (1 - t));
      cairo_set_line_width(cr, 2);
      // In a square of 40 the radius grows from 11 to 20 while the colour fades from .55 to
      // nothing, so a ring has vanished before it starts again in the middle.
      cairo_arc(cr, size.width / 2., size.height / 2., std::min(size.width, size.height) / 2. * (.55 + .45 * t), 0,
                2 * std::numbers::pi);
      cairo_stroke(cr);
    }
  }

 private:
  const FrameTime time_{root()};
};

}  // namespace

ParticipantsButton::ParticipantsButton(std::string meetingId) : meetingId_(std::move(meetingId)) {
  button_ = new BarButton("participants", {}, [this] { panels_->toggle(RoomPanel::participants); });
  pulse_ = make<KnockPulse>();
  auto* behind = new Custom;
  behind->root().add({pulse_, button_->root()});
  menu_ = barChevron("participants-menu", texts.room_invite, [this] { return openMenu(); });
  setRoot(row(0, {behind->root(), menu_}).align(kCenter, kCenter));
  const auto follow = [this](auto&&...) { refresh(); };
  watch(root(), panels_, follow);
  watch(root(), waiting_, follow);
  watch(root(), room_, follow);
}

void ParticipantsButton::refresh() {
  const bool isOpen = panels_->state().isOpen(RoomPanel::participants);
  button_->show({.icon = "group",
                 .name = texts.room_participants,
                 .active = isOpen,
                 .badge = int(room_->state().participants.size())});
  pulse_.visible(!isOpen && !waiting_->state().empty());
}

Task<void> ParticipantsButton::openMenu() {
  std::vector<MenuItem<int>> items = {{0, texts.room_copyInviteLink, "link"}};
  // With a single item there is no need to look at which one was chosen, only at whether one was.
  if (!co_await showAnchoredMenu(menu_, std::move(items), {.gap = 10, .css = "room-menu"})) co_return;
  copyToClipboard(invitationTo(meetingId_).link);
  showAppToast(root(), texts.meeting_joinLinkCopied);
}

}  // namespace app
