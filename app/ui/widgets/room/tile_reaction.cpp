/*
 * Shows one participant's latest reaction as an emoji on a dark disc that springs up. Changes of
 * the reactions, the preferences or the identity lead to refresh, which starts a new animation if
 * the reaction differs from the one shown. draw takes its scale from that animation.
 */
#include "ui/widgets/room/tile_reaction.h"

#include <cmath>
#include <numbers>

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
  // No reaction is held as a default Reaction, so none after none stops here too. Without this,
  // news of somebody else's reaction would start the animation over.
  if (now == shown_) return;
  shown_ = now;
  root().visible(latest != nullptr).label(shown_.emoji);
  growth_ = latest ? std::make_unique<Animated>(root(), 0) : nullptr;
  if (growth_) growth_->moveTo(1, kPop);
}

Size TileReaction::minimum() const { return {kSize, kSize}; }

/// Grows from nothing, a little too far, and settles.
void TileReaction::draw(cairo_t* cr, Size size) {
  const double t = growth_ ? growth_->value() : 1;
  // A cosine that dies away: at t = 1/3 the scale is about 1.1, the overshoot, and at t = 1 it is
  // within a thousandth of 1.
  const double scale = 1 - std::exp2(-10 * t) * std::cos(3 * std::numbers::pi * t);
  cairo_translate(cr, size.width / 2., size.height / 2.);
  cairo_scale(cr, scale, scale);
  cairo_arc(cr, 0, 0, kSize / 2., 0, 2 * std::numbers::pi);
  cairo_set_source_rgba(cr, .04, .043, .055, .62);
  cairo_fill(cr);

  PangoLayout* text = gtk_widget_create_pango_layout(root(), shown_.emoji.c_str());
  PangoFontDescription* font = pango_font_description_new();
  pango_font_description_set_absolute_size(font, kEmoji * PANGO_SCALE);
  pango_layout_set_font_description(text, font);
  pango_font_description_free(font);
  int width = 0, height = 0;
  pango_layout_get_pixel_size(text, &width, &height);
  cairo_move_to(cr, -width / 2., -height / 2.);
  cairo_set_source_rgb(cr, 1, 1, 1);
  pango_cairo_show_layout(cr, text);
  g_object_unref(text);
}

}  // namespace app
