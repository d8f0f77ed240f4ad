/*
 * Shows a picture that can be enlarged, moved and, while all of it is seen, swiped to the next.
 * Wheel and pinch go to zoom(), a drag to move(), and zoom() and show() end in move() too, which
 * keeps the offset within the picture's edges and asks for a redraw. The canvas then draws from
 * zoom_, x_ and y_ of its owner. A zoom_ of 1 is the size at which the picture just fits, so it
 * has the same meaning for each picture and window size.
 */
#include "ui/widgets/room/chat/zoomed_picture.h"

#include <cmath>

#include "ui/widgets/common/pinch.h"

using namespace ui;

namespace app {

constexpr double kStep = 1.2;
constexpr double kTurn = 60;  // pixels to the side

// Keeps no zoom or place of its own but reads the owner's at each drawing, so whoever changes
// those must queue a redraw.
struct ZoomedPicture::Canvas : Custom {
  explicit Canvas(const ZoomedPicture& owner) : owner(owner) {}

  Size picture() const {
    return full ? Size{cairo_image_surface_get_width(full.get()), cairo_image_surface_get_height(full.get())} : Size{};
  }
  /// How large the picture is drawn without any zoom, times its own size.
  double fit(Size area) const {
    // The tighter side decides: 2000 by 1000 in an area of 500 by 500 gives the lesser of .25 and
    // .5, so .25. Needs a picture, as its sides are divisors.
    return std::min(double(area.width) / picture().width, double(area.height) / picture().height);
  }
  void draw(cairo_t* cr, Size area) override {
    if (!full) return;
    const double scale = fit(area) * owner.zoom_;
    cairo_rectangle(cr, 0, 0, area.width, area.height);
    cairo_clip(cr);
    // The origin goes to the area's middle plus the offset before scaling, so x_ and y_ count in
    // the area's units at any zoom. The picture is then laid with its own middle on the origin.
    cairo_translate(cr, area.width / 2. + owner.x_, area.height / 2. + owner.y_);
    cairo_scale(cr, scale, scale);
    cairo_set_source_surface(cr, full.get(), -picture().width / 2., -picture().height / 2.);
    // Halving a picture takes care, and time: not while it moves.
    cairo_pattern_set_filter(cairo_get_source(cr), isHeld || scale > .6 ? CAIRO_FILTER_BILINEAR : CAIRO_FILTER_GOOD);
    cairo_paint(cr);
  }

  const ZoomedPicture& owner;
  std::shared_ptr<cairo_surface_t> full;
  bool isHeld = false;
};

ZoomedPicture::ZoomedPicture(std::function<void(int)> turn, Range range)
    : canvas_(new Canvas(*this)), turn_(std::move(turn)), range_(range) {
  const El area = gtk_event_box_new();
  // Without a visible window the box takes the pointer's events but paints nothing of its own.
  gtk_event_box_set_visible_window(area.as<GtkEventBox>(), FALSE);
  gtk_widget_add_events(area, GDK_SCROLL_MASK | GDK_SMOOTH_SCROLL_MASK | GDK_BUTTON_PRESS_MASK |
                                  GDK_BUTTON_RELEASE_MASK | GDK_BUTTON1_MOTION_MASK);
  setRoot(area.add(canvas_->root().expand(true, true)).expand(true, true));
  watchPointer();
}

void ZoomedPicture::watchPointer() {
  onEvent(root(), "scroll-event", [this](GdkEvent* event) {
    double sideways = 0, down = 0;
    GdkScrollDirection direction = GDK_SCROLL_SMOOTH;
    // A wheel with notches gives a direction, and each notch counts as 1; touchpads and smooth
    // wheels give fractions instead.
    if (gdk_event_get_scroll_direction(event, &direction) && direction != GDK_SCROLL_SMOOTH) {
      down = direction == GDK_SCROLL_UP ? -1 : direction == GDK_SCROLL_DOWN ? 1 : 0;
    } else {
      gdk_event_get_scroll_deltas(event, &sideways, &down);
    }
    // A power makes equal turns equal ratios: one notch up gives 1.2 times the size, two give
    // 1.44, and as many down lead back, unless a limit was met.
    zoom(zoom_ * std::pow(kStep, -down), event->scroll.x, event->scroll.y);
    return true;
  });
  onEvent(root(), "button-press-event", [this](GdkEvent* event) {
    if (event->type != GDK_BUTTON_PRESS) return false;  // a double click, which may have begun elsewhere
    pressedX_ = heldX_ = event->button.x, heldY_ = event->button.y;
    canvas_->isHeld = true;
    isPinched_ = false;
    return false;
  });
  onEvent(root(), "button-release-event", [this](GdkEvent* event) {
    canvas_->isHeld = false;
    // Draws once more now that nothing is held, as a picture at rest may get the finer filter.
    gtk_widget_queue_draw(canvas_->root());
    const double way = event->button.x - pressedX_;
    // Enlarged, a drag only moves the picture; after a pinch, the way between press and release
    // says nothing. Otherwise 80 pixels to the left give 1, the next one, and -1 where text runs
    // from right to left.
    if (zoom_ <= 1 && !isPinched_ && std::abs(way) > kTurn) turn_((way < 0) != canvas_->rtl() ? 1 : -1);
    return false;
  });
  onEvent(root(), "motion-notify-event", [this](GdkEvent* event) {
    if (!canvas_->isHeld) return false;  // GTK tells of a finger's place before its press
    const double x = event->motion.x, y = event->motion.y;
    // Adds only the way since the last event, as heldX_ and heldY_ take the new place at once.
    move(x_ + x - std::exchange(heldX_, x), y_ + y - std::exchange(heldY_, y));
    return true;
  });
  onPinch(root(), [this](double factor, double x, double y) {
    isPinched_ = true;
    zoom(zoom_ * factor, x, y);
  });
}

void ZoomedPicture::show(Picture picture) {
  // The surface is a copy in the picture's own pixels, and the shared pointer destroys it with its
  // last owner.
  canvas_->full = picture ? std::shared_ptr<cairo_surface_t>(
                                gdk_cairo_surface_create_from_pixbuf(picture.get(), 1, nullptr), cairo_surface_destroy)
                          : nullptr;
  zoom_ = 1;
  move(0, 0);
}

void ZoomedPicture::zoom(double factor, double x, double y) {
  factor = std::clamp(factor, range_.least, range_.most);
  // The factor is limited first, so that change is the ratio that really happens; at a limit it is
  // 1 and the picture doesn't drift.
  const double change = factor / std::exchange(zoom_, factor);
  const double fromMiddleX = x - gtk_widget_get_allocated_width(root()) / 2.,
               fromMiddleY = y - gtk_widget_get_allocated_height(root()) / 2.;
  // Scales the way from the fixed point to the picture's middle. From 1 to 2 at a point 100 right
  // of the middle, x goes from 0 to 100 - 100 * 2 = -100. move() may still correct this at the
  // edges.
  move(fromMiddleX + (x_ - fromMiddleX) * change, fromMiddleY + (y_ - fromMiddleY) * change);
}

void ZoomedPicture::zoom(double factor) {
  zoom(factor, gtk_widget_get_allocated_width(root()) / 2., gtk_widget_get_allocated_height(root()) / 2.);
}

/// No further than to the picture's edges.
void ZoomedPicture::move(double x, double y) {
  const Size area{gtk_widget_get_allocated_width(root()), gtk_widget_get_allocated_height(root())};
  const double scale = canvas_->full ? canvas_->fit(area) * zoom_ : 0;
  // Half of what sticks out may be moved to either side: 800 wide in an area of 500 gives 150. A
  // picture that is narrower gives 0 and stays in the middle, as does having none, with a scale of
  // 0.
  const double mostX = std::max(0., (canvas_->picture().width * scale - area.width) / 2),
               mostY = std::max(0., (canvas_->picture().height * scale - area.height) / 2);
  x_ = std::clamp(x, -mostX, mostX);
  y_ = std::clamp(y, -mostY, mostY);
  gtk_widget_queue_draw(canvas_->root());
}

}  // namespace app
