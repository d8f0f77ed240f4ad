/*
 * Shows a picture under a circle and cuts out the square around that circle. The state is the
 * circle's middle, in the picture's pixels, and the zoom, from which cropSide() derives the side
 * of the square. Dragging, wheel, keys and slider end in moveBy() or setZoom(), which keep that
 * state within its bounds and ask for a redraw. Drawing and cropped() read the same state, so the
 * cut matches what is seen.
 */
#include "ui/widgets/profile/crop_area.h"

#include <algorithm>
#include <cmath>

#include "l10n/texts.h"

using namespace ui;

namespace app {

namespace {

constexpr int kEdge = 24;         // around the circle
constexpr double kSmallest = 96;  // a side of the crop, in the picture's pixels
constexpr double kZoomStep = 1.1;

int widthOf(const Picture& picture) { return gdk_pixbuf_get_width(picture.get()); }
int heightOf(const Picture& picture) { return gdk_pixbuf_get_height(picture.get()); }

}  // namespace

/// Draws what the area shows.
class CropArea::Canvas : public Custom {
 public:
  // Called while the area is still being constructed, before x_ and y_ are set: keep the reference
  // here, but don't read through it.
  explicit Canvas(const CropArea& area) : area_(area) {}
  Size minimum() const override { return {200, 200}; }
  // The widget's shorter side less the edge on both sides: 400 by 300 gives 252.
  double diameter() const {
    return std::min(gtk_widget_get_allocated_width(root()), gtk_widget_get_allocated_height(root())) - 2 * kEdge;
  }

 protected:
  void draw(cairo_t* cr, Size size) override {
    // Widget pixels for each pixel of the picture: a crop of 500 under a circle of 250 gives 0.5.
    const double scale = diameter() / area_.cropSide(), x = size.width / 2.0, y = size.height / 2.0;
    cairo_save(cr);
    cairo_translate(cr, x, y);
    cairo_scale(cr, scale, scale);
    // The origin is now the widget's middle, so this offset brings the picture's point (x_, y_)
    // there.
    cairo_set_source_surface(cr, area_.surface_.get(), -area_.x_, -area_.y_);
    cairo_pattern_set_extend(cairo_get_source(cr), CAIRO_EXTEND_PAD);  // else the edges of small pictures fade
    cairo_rectangle(cr, -area_.x_, -area_.y_, widthOf(area_.picture_), heightOf(area_.picture_));
    cairo_fill(cr);
    cairo_restore(cr);

    cairo_rectangle(cr, 0, 0, size.width, size.height);
    // Runs against the direction of the rectangle. With cairo's default winding rule the two
    // cancel out inside the circle, and only what surrounds it is darkened.
    cairo_arc_negative(cr, x, y, diameter() / 2, 2 * G_PI, 0);
    cairo_set_source_rgba(cr, 0, 0, 0, .5);
    cairo_fill(cr);
    cairo_arc(cr, x, y, diameter() / 2, 0, 2 * G_PI);
    cairo_set_source_rgba(cr, 1, 1, 1, .8);
    cairo_set_line_width(cr, 1);
    cairo_stroke(cr);
  }

 private:
  const CropArea& area_;
};

CropArea::CropArea(Picture picture)
    : picture_(std::move(picture)),
      surface_(gdk_cairo_surface_create_from_pixbuf(picture_.get(), 1, nullptr), cairo_surface_destroy),
      canvas_(new Canvas(*this)),
      x_(widthOf(picture_) / 2.0),
      y_(heightOf(picture_) / 2.0) {
  const El box = gtk_event_box_new();
  gtk_widget_add_events(box, GDK_BUTTON_PRESS_MASK | GDK_BUTTON_RELEASE_MASK | GDK_BUTTON_MOTION_MASK |
                                 GDK_SCROLL_MASK | GDK_SMOOTH_SCROLL_MASK | GDK_KEY_PRESS_MASK);
  // Without this the box couldn't take the focus on a press, and the keys wouldn't reach it.
  gtk_widget_set_can_focus(box, TRUE);
  setRoot(box.add(canvas_->root().expand(true, true))
              .css("crop-area")
              .id("crop-area")
              .role(ATK_ROLE_IMAGE)
              .label(texts.profileCropTitle));
  for (const char* signal :
       {"button-press-event", "button-release-event", "motion-notify-event", "scroll-event", "key-press-event"}) {
    onEvent(box, signal, [this](GdkEvent* event) { return handle(*event); });
  }
}

double CropArea::shorterSide() const { return std::min(widthOf(picture_), heightOf(picture_)); }
// A shorter side of 480 allows a zoom of 5. With 96 or less it stays at 1, and there is nothing to
// zoom.
double CropArea::largestZoom() const { return std::max(1., shorterSide() / kSmallest); }

bool CropArea::handle(const GdkEvent& event) {
  // A part of the crop rather than a fixed number of pixels, so a key moves the picture equally
  // far on the screen at each zoom.
  const double step = cropSide() / 20;
  switch (event.type) {
    case GDK_BUTTON_PRESS:
      gtk_widget_grab_focus(root());
      dragX_ = event.button.x, dragY_ = event.button.y;
      isDragged_ = true;
      return true;
    case GDK_BUTTON_RELEASE:
      isDragged_ = false;
      return true;
    case GDK_MOTION_NOTIFY: {
      if (!isDragged_) return false;
      const double scale = cropSide() / canvas_->diameter();
      // Old minus new, because the picture follows the pointer and the middle therefore goes the
      // other way. With a crop of 500 under a circle of 250, dragging by 10 moves the middle by
      // 20.
      moveBy((dragX_ - event.motion.x) * scale, (dragY_ - event.motion.y) * scale);
      dragX_ = event.motion.x, dragY_ = event.motion.y;
      return true;
    }
    case GDK_SCROLL: {
      double across = 0, down = 0;
      GdkScrollDirection direction;
      // Wheels with steps report a direction, smooth devices report deltas. Up counts as -1, which
      // multiplies the zoom by 1.1; sideways steps count as 0 and leave it alone.
      if (gdk_event_get_scroll_direction(&event, &direction)) {
        down = direction == GDK_SCROLL_UP ? -1 : direction == GDK_SCROLL_DOWN ? 1 : 0;
      } else {
        gdk_event_get_scroll_deltas(&event, &across, &down);
      }
      setZoom(zoom_ * std::pow(kZoomStep, -down));
      return true;
    }
    case GDK_KEY_PRESS:
      // The arrows move the picture, not the circle, so Left takes the middle to the right.
      switch (event.key.keyval) {
        case GDK_KEY_Left:
          return moveBy(step, 0), true;
        case GDK_KEY_Right:
          return moveBy(-step, 0), true;
        case GDK_KEY_Up:
          return moveBy(0, step), true;
        case GDK_KEY_Down:
          return moveBy(0, -step), true;
        case GDK_KEY_plus:
        case GDK_KEY_KP_Add:
          return setZoom(zoom_ * kZoomStep), true;
        case GDK_KEY_minus:
        case GDK_KEY_KP_Subtract:
          return setZoom(zoom_ / kZoomStep), true;
        default:
          return false;
      }
    default:
      return false;
  }
}

/// The circle never leaves the picture.
void CropArea::moveBy(double x, double y) {
  const double half = cropSide() / 2;
  // At zoom 1 both bounds meet in the middle of the shorter side. The max() keeps rounding from
  // putting the upper bound below the lower one, which std::clamp doesn't allow.
  x_ = std::clamp(x_ + x, half, std::max(half, widthOf(picture_) - half));
  y_ = std::clamp(y_ + y, half, std::max(half, heightOf(picture_) - half));
  gtk_widget_queue_draw(canvas_->root());
}

void CropArea::setZoom(double zoom) {
  zoom_ = std::clamp(zoom, 1., largestZoom());
  // The crop has changed its size, so the middle must be clamped again: zooming out near an edge
  // pushes it inwards. This also asks for the redraw.
  moveBy(0, 0);
  if (slider_) gtk_range_set_value(slider_.as<GtkRange>(), std::log(zoom_));
}

El CropArea::slider() {
  const double end = std::log(largestZoom());  // every step looks the same
  // The slider holds the zoom's logarithm: a largest zoom of 5 gives about 1.61. GTK needs a range
  // wider than zero, hence .01 where nothing can be zoomed; the slider is then disabled.
  slider_ = gtk_scale_new_with_range(GTK_ORIENTATION_HORIZONTAL, 0, std::max(end, .01), std::max(end, .01) / 20);
  gtk_scale_set_draw_value(slider_.as<GtkScale>(), FALSE);
  on(slider_, "value-changed", [this] {
    const double zoom = std::exp(gtk_range_get_value(slider_.as<GtkRange>()));
    // setZoom() moves the slider itself, which calls this again. The comparison ends that circle.
    if (std::abs(zoom - zoom_) > .001) setZoom(zoom);
  });
  return slider_.css("size-slider").label(texts.room_whiteboardZoomIn).enabled(end > 0);
}

Picture CropArea::cropped(int largestSide) const {
  // Sides and corners are rounded to whole pixels. The bounds here and below keep the rounded
  // square from reaching past the picture, where no part could be cut.
  const int side = std::min(int(cropSide() + .5), int(shorterSide()));
  const int left = std::clamp(int(x_ - side / 2.0 + .5), 0, widthOf(picture_) - side);
  const int top = std::clamp(int(y_ - side / 2.0 + .5), 0, heightOf(picture_) - side);
  // Shares the pixels with picture_ and holds a reference to it, so the part can outlive the area.
  // A side already within largestSide is never enlarged.
  const Picture part(gdk_pixbuf_new_subpixbuf(picture_.get(), left, top, side, side), g_object_unref);
  if (side <= largestSide) return part;
  return {gdk_pixbuf_scale_simple(part.get(), largestSide, largestSide, GDK_INTERP_BILINEAR), g_object_unref};
}

}  // namespace app
