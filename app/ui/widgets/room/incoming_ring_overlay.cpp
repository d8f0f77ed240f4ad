#include "ui/widgets/room/incoming_ring_overlay.h"

#include "core/utils/initials.h"
#include "core/utils/text.h"
#include "services/api_error_text.h"
#include "toolkit/widgets/long_text.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/meetings/meeting_row.h"

using namespace ui;

namespace app {
namespace {

El action(const char* id, const char* picture, const std::string& name, Action act) {
  const El circle = signBox(picture, 28, "ring-sign").align(kCenter);
  const El content = column(10, {circle, text(name, "ring-label").align(kCenter)});
  return pressable(content, name, "ring-action", std::move(act)).id(id).css(id).align(kCenter);
}

std::string headline(const IncomingRing& ring) {
  const std::string caller = trimmed(ring.callerName.value_or(""));
  return ring.isAutomatic() || caller.empty() ? texts.ringMeetingStarting : texts.ringCallingYou(caller);
}

class RingCard : public Component {
 public:
  RingCard(const IncomingRing& ring, Action accept, Action decline) {
    const std::string title = trimmed(ring.meetingTitle.value_or(""));
    const std::string initials = initialsOf(ring.callerName.value_or(title), SecondInitial::ofNextWord);
    const auto avatar = [&](double radius) {
      return make<UserAvatar>(UserAvatarOptions{.radius = radius, .label = initials}).align(kCenter);
    };
    const El small = avatar(36), large = avatar(56), free = column(0).expand(true, true);
    const El meeting = inLines(2, paragraph(title, "ring-meeting")).centered().visible(!title.empty());
    const El no = action("ring-decline", "call_end-fill", texts.ringDecline, std::move(decline)),
             yes = action("ring-accept", "call-fill", texts.ringAccept, std::move(accept));
    const El buttons = row(0, {no.expand(), yes.expand()}).css("ring-actions");
    setRoot(column(16, {text(texts.ringIncomingCall, "ring-heading").align(kCenter), small, large,
                        paragraph(headline(ring), "ring-headline").centered(), meeting, free, buttons})
                .css("ring")
                .role(ATK_ROLE_DIALOG)
                .label(headline(ring) + (title.empty() ? "" : ", " + title)));
    followLayout(root(), [=, card = root()](bool wide) {
      card.css("whole-window", !wide);
      small.visible(wide);
      large.visible(!wide);
      free.visible(!wide);
    });
    // Somebody who is typing must not answer the call by that.
    on(root(), "map", [card = root()] { giveKeyboard(card); });
  }
};

Rect place(Size window, El card) {
  if (!isWideLayout(window)) return {0, 0, window.width, window.height};
  const int width = std::min(420, window.width - 48),
            height = std::min(measure(card, width).height, window.height - 48);
  return {(window.width - width) / 2, (window.height - height) / 2, width, height};
}

}  // namespace

IncomingRingOverlay::IncomingRingOverlay(GtkWidget* root) : root_(root) {
  rings_ = ring_->listen([this](const auto& ring) { show(ring); });
  comingBack_ = windowActiveProvider()->listen([this](bool active) {
    if (active) spawn(ring_->revalidate());
  });
  show(ring_->state());
}

void IncomingRingOverlay::show(const std::optional<IncomingRing>& ring) {
  if (close_) std::exchange(close_, nullptr)();
  if (!ring) return;
  auto& layers = Layers::of(root_);
  close_ = layers.closeNext();
  const El card = make<RingCard>(*ring, [this] { return accept(); }, [this] { return ring_->decline(); });
  layers.open({.content = card, .place = place, .barrier = "ring-barrier", .dismissible = false});
}

Task<void> IncomingRingOverlay::accept() {
  const auto accepted = co_await ring_->accept();
  if (!accepted) showAppToast(root_, apiErrorText(accepted.error()));
}

}  // namespace app
