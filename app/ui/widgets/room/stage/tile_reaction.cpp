/*
 * Shows one participant's latest reaction as an emoji on a dark disc, and hides when there is none
 * or reactions are switched off. Changes of the reactions, the preferences or the identity all
 * lead to refresh(), which starts the growing animation only for a reaction that differs from the
 * one shown. draw() reads the animation's progress.
 */
#include "ui/widgets/room/stage/tile_reaction.h"

#include <cmath>
#include <numbers>

#include "ui/widgets/room/stage/drawn_text.h"

using namespace ui;

namespace app {

constexpr int kSize = 34, kEmoji = 18;
constexpr std::chrono::milliseconds kPop{320};

TileReaction::TileReaction() {
  root().css("tile-reaction").role(ATK_ROLE_IMAGE).id("reaction").align(kStart, kStart).visible(false);
  watch(root(), reactions_, [this](auto&&) { refresh(); });
  watch(root(), prefs_, [this](auto&&) { refresh(); });
}

void TileReaction::showFor(const std::string& identity) {
  if (std::exchange(identity_, identity) != identity) refresh();
}

void TileReaction::refresh() {
  const Reaction* latest = prefs_->state().showReactions ? reactions_->latestOf(identity_) : nullptr;
  const Reaction now = latest ? *latest : Reaction();
  // Other people's reactions come through here too, and must not start the animation again.
  if (now == shown_) return;
  shown_ = now;
  root().visible(latest != nullptr).label(shown_.emoji);
  // A new animation for each reaction, so that the next one grows from 0 again.
  growth_ = latest ? std::make_unique<Animated>(root(), 0) : nullptr;
  if (growth_) growth_->moveTo(1, kPop);
}

Size TileReaction::minimum() const { return {kSize, kSize}; }

/// Grows from nothing, a little too far, and settles.
void TileReaction::draw(cairo_t* cr, Size size) {
  const double t = growth_ ? growth_->value() : 1;
  if (t <= 0) return;  // cairo gives up on what has no size, and on everything after it
  // At t = 1/3 the cosine is -1 and the scale about 1.1; at t = 1 it is within a thousandth of 1.
  const double scale = 1 - std::exp2(-10 * t) * std::cos(3 * std::numbers::pi * t);
  cairo_translate(cr, size.width / 2., size.height / 2.);
  cairo_scale(cr, scale, scale);
  cairo_arc(cr, 0, 0, kSize / 2., 0, 2 * std::numbers::pi);
  cairo_set_source_rgba(cr, .04, .043, .055, .62);
  cairo_fill(cr);

  const DrawnText emoji(root(), shown_.emoji, kEmoji);
  cairo_move_to(cr, -emoji.size().width / 2., -emoji.size().height / 2.);
  emoji.draw(cr);
}

}  // namespace app
