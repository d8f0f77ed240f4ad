/*
 * Opens the list of participants, shows their number and draws attention when somebody waits to be
 * let in. The button toggles the panel, and a chevron beside it opens a menu for inviting. Panels,
 * waiting people and room all lead to one refresh(), which sets the button's look and shows or
 * hides the rings.
 */
#include "ui/widgets/room/controls/participants_button.h"

#include <cmath>
#include <numbers>

#include "providers/room/meeting_invitation.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/meetings/share_meeting_dialog.h"

using namespace ui;

namespace app {

namespace {

/// Rings that spread around the button, a new one every 800 ms; a single still one if the user wants no animations.
class KnockPulse : public Custom {
 public:
  KnockPulse() { root().css("knock-pulse").id("knock-pulse"); }

 protected:
  void draw(cairo_t* cr, Size size) override {
    constexpr double kPeriod = 1.6;
    // Runs from 0 to 1 in each period. At 2 s it is 0.4 / 1.6 = 0.25, and the second ring, half a
    // period away, is at 0.75.
    const double phase = std::fmod(time_.seconds(), kPeriod) / kPeriod;
    for (const double t : time_.runs() ? std::vector{phase, std::fmod(phase + .5, 1)} : std::vector{.55}) {
      cairo_set_source_rgba(cr, .992, .694, .224, .55 * (1 - t));
      cairo_set_line_width(cr, 2);
      // A ring grows from 55% of the available radius to all of it. Its opacity reaches 0 at the
      // edge, so its jump back to the start can't be seen leaving.
      cairo_arc(cr, size.width / 2., size.height / 2., std::min(size.width, size.height) / 2. * (.55 + .45 * t), 0,
                2 * std::numbers::pi);
      cairo_stroke(cr);
    }
  }

 private:
  const FrameTime time_{root()};
};

/// Has room for the rings from the start, so that nothing moves when somebody knocks; with less room, they are smaller.
class InRings : public Custom {
 public:
  InRings(El rings, El button) { root().add({rings, button}); }
  Size natural() const override {
    constexpr int kRings = 56;
    return {kRings, kRings};
  }
};

}  // namespace

ParticipantsButton::ParticipantsButton(std::string meetingId) : meetingId_(std::move(meetingId)) {
  button_ = new BarButton("participants", {}, [this] { panels_->toggle(RoomPanel::participants); });
  pulse_ = make<KnockPulse>();
  menu_ = barChevron("participants-menu", texts.room_invite, [this] { return openMenu(); });
  setRoot(row(0, {make<InRings>(pulse_, button_->root()), menu_}).align(kCenter, kCenter));
  // In a narrow layout the chevron is hidden and the button stands alone.
  followLayout(menu_, [menu = menu_](bool wide) { menu.visible(wide); });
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
  // With the panel open, the rings stop even if people still wait.
  pulse_.visible(!isOpen && !waiting_->state().empty());
}

Task<void> ParticipantsButton::openMenu() {
  enum class Choice { invite, copyLink };
  std::vector<MenuItem<Choice>> items = {{Choice::invite, texts.room_invite, "person_add"},
                                         {Choice::copyLink, texts.room_copyInviteLink, "link"}};
  const auto choice = co_await showAnchoredMenu(menu_, std::move(items), {.gap = 10, .css = "room-menu"});
  if (choice == Choice::invite) showShareMeetingDialog(root(), meetingId_);
  // A dismissed menu has no choice, equals neither value and ends here too.
  if (choice != Choice::copyLink) co_return;
  copyToClipboard(invitationTo(meetingId_).link);
  showAppToast(root(), texts.meeting_joinLinkCopied);
}

}  // namespace app
