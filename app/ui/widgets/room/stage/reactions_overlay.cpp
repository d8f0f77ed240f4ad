/*
 * Draws each current reaction once into a picture of its own, then only moves that picture until
 * the reaction leaves the provider's list. follow() matches the pictures to the list and keeps a
 * frame callback running while there are some and animations are wanted. On each frame move()
 * marks the old and new areas for redrawing, and draw() paints there. Both take positions from
 * placeOf(), which derives them from the time since the picture was made, so no position is stored
 * between frames except the area last marked.
 */
#include "ui/widgets/room/stage/reactions_overlay.h"

#include <cmath>
#include <numbers>

#include "toolkit/name.h"
#include "toolkit/widgets/animations.h"
#include "ui/widgets/room/stage/drawn_text.h"
#include "ui/widgets/room/stage/participant_tile.h"

using namespace ui;

namespace app {

namespace {

constexpr int kEmoji = 34, kName = 10, kNameWidth = 120, kPadding = 6;
constexpr double kLife = 5.5, kFade = .5;

// The picture is gone long before it has come all the way: at 5.5 seconds t is 0.275. On a stage
// 880 high it has then risen from 24 to 24 + 0.275 * 800 = 244. Opacity falls only in the last
// half second, and is 0.5 at 5.25.
FloatingPlace rising(double seconds, double seed, Size stage, bool isCalm) {
  constexpr double kWay = 20;  // seconds for all of it
  const double t = seconds / kWay;
  const double turns = isCalm ? 3 : 4, swing = isCalm ? 16 : 38;
  // The seed sets both the slow drift, to the right below 0.5 and to the left above, and the phase
  // of the swing, so that neighbours do not sway in step.
  return {.x = (.5 - seed) * 18 * t + swing * std::sin(2 * std::numbers::pi * (turns * t + seed)),
          .bottom = 24 + t * std::max(stage.height - 80, 0),
          .opacity = std::clamp((kLife - seconds) / kFade, 0., 1.)};
}

// Stays in place: fades in and grows from 0.6 to full size during the first 15 % of 5.2 seconds,
// and fades out during the last 30 %. The clamp keeps opacity at 0 after that, when 1 - t is
// negative.
FloatingPlace popping(double seconds) {
  const double t = seconds / 5.2;
  return {.x = 0,
          .bottom = 40,
          .opacity = std::clamp(std::min(t / .15, (1 - t) / .3), 0., 1.),
          .scale = .6 + .4 * std::min(t / .15, 1.)};
}

}  // namespace

FloatingPlace floatingPlace(double seconds, double seed, Size stage, const DisplayPrefs& prefs) {
  const bool isAboveToolbar = prefs.reactionsAboveToolbar;
  // A stage 1000 wide gives a band of 260, not 320, so pictures start between 370 and 630. Without
  // the band they start between 40 and 920.
  const double band = std::clamp(.32 * stage.width, 80., 260.);
  const double start =
      isAboveToolbar ? (stage.width - band) / 2 + seed * band : 40 + seed * std::max(stage.width - 120, 0);
  FloatingPlace place = prefs.animateEmojis ? rising(seconds, seed, stage, isAboveToolbar) : popping(seconds);
  place.x += start;
  return place;
}

ReactionsOverlay::ReactionsOverlay() {
  root().id("reactions");
  watch(root(), reactions_, [this](const auto& reactions) { follow(reactions); });
  watch(root(), prefs_, [this](auto&&) { follow(reactions_->state()); });
}

void ReactionsOverlay::follow(const std::vector<Reaction>& reactions) {
  std::vector<Floating> now;
  if (prefs_->state().showReactions) {
    for (const Reaction& reaction : reactions) {
      // A known reaction keeps its picture and its start time. Making it anew would send it back
      // to the bottom at each change of the list.
      const auto known = std::ranges::find(floating_, reaction.id, &Floating::id);
      now.push_back(known == floating_.end() ? picture(reaction) : *known);
    }
  }
  if (now.empty() && floating_.empty()) return;
  floating_ = std::move(now);
  // The whole stage, since those that have just been dropped must vanish too.
  gtk_widget_queue_draw(root());
  // Setting tick_ to 0 also tells placeOf() that nothing moves, and lets a later reaction start a
  // new callback.
  if (tick_ && floating_.empty()) gtk_widget_remove_tick_callback(root(), std::exchange(tick_, 0));
  if (tick_ || floating_.empty() || !wantsAnimations(root())) return;
  const auto tick = +[](GtkWidget*, GdkFrameClock*, gpointer self) -> gboolean {
    static_cast<ReactionsOverlay*>(self)->move();
    return G_SOURCE_CONTINUE;
  };
  tick_ = gtk_widget_add_tick_callback(root(), tick, this, nullptr);
}

ReactionsOverlay::Floating ReactionsOverlay::picture(const Reaction& reaction) {
  const auto sender = roomNotifierProvider()->state().find(reaction.identity);
  const DrawnText emoji(root(), reaction.emoji, kEmoji);
  // A sender who is no longer in the room gets no label, and the picture is then only as high as
  // the emoji.
  const DrawnText name(root(), sender ? plainName(displayNameOf(*sender)) : "", kName, kNameWidth);
  const Size label{name.size().width + 2 * kPadding, name.size().height + 4};
  const Size size{std::max(emoji.size().width, label.width), emoji.size().height + (sender ? label.height : 0)};

  const int scale = gtk_widget_get_scale_factor(root());
  // The surface has real pixels, 2 by 2 for each unit at scale 2, while the device scale lets the
  // drawing below go on in the widget's units.
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, size.width * scale, size.height * scale);
  cairo_surface_set_device_scale(surface, scale, scale);
  cairo_t* cr = cairo_create(surface);
  cairo_move_to(cr, (size.width - emoji.size().width) / 2., 0);
  emoji.draw(cr);
  if (sender) {
    const double x = (size.width - label.width) / 2., y = emoji.size().height;
    roundedPath(cr, x, y, label.width, label.height, 4);
    cairo_set_source_rgba(cr, .04, .043, .055, .62);
    cairo_fill(cr);
    cairo_move_to(cr, x + kPadding, y + 2);
    name.draw(cr);
  }
  cairo_destroy(cr);
  // The shared pointer owns the surface, so copies of a Floating in follow() share it and the last
  // one destroys it. The monotonic clock does not jump when the system time is set.
  return {
      .id = reaction.id, .picture = {surface, cairo_surface_destroy}, .size = size, .since = g_get_monotonic_time()};
}

/// Neighbours in time are far from each other.
static double seedOf(int id) { return std::fmod(id * std::numbers::phi, 1); }

FloatingPlace ReactionsOverlay::placeOf(const Floating& each, Size stage) const {
  DisplayPrefs prefs = prefs_->state();
  double seconds = double(g_get_monotonic_time() - each.since) / G_USEC_PER_SEC;
  // One second into popping() t is 0.19, past the fade-in and well before the fade-out: full size
  // and full opacity.
  if (!tick_) prefs.animateEmojis = false, seconds = 1;  // it is just there
  return floatingPlace(seconds, seedOf(each.id), stage, prefs);
}

/// Draws anew only what they cover and what they leave. GTK counts that area from the corner of the window around.
void ReactionsOverlay::move() {
  GtkAllocation stage;
  gtk_widget_get_allocation(root(), &stage);
  for (Floating& each : floating_) {
    const FloatingPlace place = placeOf(each, {stage.width, stage.height});
    // The margin makes up for draw() rounding where this cuts off the fraction. Scale never
    // exceeds 1, so the picture stays inside.
    const GdkRectangle now{stage.x + int(place.x) - 1,
                           stage.y + int(stage.height - place.bottom) - each.size.height - 1, each.size.width + 3,
                           each.size.height + 3};
    for (const GdkRectangle& area : {each.drawn, now})
      gtk_widget_queue_draw_area(root(), area.x, area.y, area.width, area.height);
    each.drawn = now;
  }
}

void ReactionsOverlay::draw(cairo_t* cr, Size stage) {
  for (const Floating& each : floating_) {
    const FloatingPlace place = placeOf(each, stage);
    const double halfWidth = each.size.width / 2., halfHeight = each.size.height / 2.;
    const double left = std::round(place.x), top = std::round(stage.height - place.bottom) - each.size.height;
    cairo_save(cr);
    cairo_translate(cr, left + halfWidth, top + halfHeight);  // between pixels, names could not be read
    cairo_scale(cr, place.scale, place.scale);
    cairo_set_source_surface(cr, each.picture.get(), -halfWidth, -halfHeight);
    cairo_paint_with_alpha(cr, place.opacity);
    cairo_restore(cr);
  }
}

}  // namespace app
