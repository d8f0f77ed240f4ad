/*
 * Draws the newest picture of a video track, and holds a media::View only while the widget is
 * mapped. The View's callback queues an idle source on the main loop, where arrived lets refresh
 * take over the picture and tell report whether there is one. picture_ is kept apart from the
 * View, so the last picture can still be drawn when open replaces it.
 */
#include "ui/widgets/room/video_view.h"

#include <algorithm>
#include <atomic>

namespace app {

/// How the thread that brings the pictures reaches the main thread.
struct VideoView::Wake {
  // True while an idle source is queued, so pictures that come faster than the main loop turns
  // share one wakeup.
  std::atomic<bool> due = false;
  VideoView* view;  // main thread only; null once it is gone
};

VideoView::VideoView(Look look) : look_(std::move(look)), wake_(std::make_shared<Wake>()) {
  wake_->view = this;
  ui::on(root(), "map", [this] { open(); });
  ui::on(root(), "unmap", [this] { view_.reset(); });
  ui::on(root(), "notify::scale-factor", [this] { refresh(); });
}

// An idle source may still be queued. It holds Wake through its own shared_ptr, finds null here
// and does nothing.
VideoView::~VideoView() { wake_->view = nullptr; }

void VideoView::setTrack(std::shared_ptr<media::VideoTrack> track, bool mirrored) {
  if (track == track_ && mirrored == mirrored_) return;
  mirrored_ = mirrored;
  track_ = std::move(track);
  open();
  // Only a null track takes the old picture away; with another track it stays until refresh has a
  // new one.
  if (track_ || !picture_) return;
  picture_.reset();
  gtk_widget_queue_draw(root());
  tell();
}

void VideoView::open() {
  view_.reset();
  if (!track_ || !gtk_widget_get_mapped(root())) return;
  // Captures wake and not this, because the callback can still run on its thread while the widget
  // goes.
  const auto fresh = [wake = wake_] {
    if (wake->due.exchange(true)) return;
    g_idle_add_full(
        G_PRIORITY_DEFAULT,
        [](gpointer data) -> gboolean {
          auto& wake = **static_cast<std::shared_ptr<Wake>*>(data);
          // Cleared before arrived runs: a picture that comes meanwhile then queues another
          // source, and would go unnoticed if this came after.
          wake.due = false;
          if (wake.view) wake.view->arrived();
          return G_SOURCE_REMOVE;
        },
        new std::shared_ptr(wake), [](gpointer data) { delete static_cast<std::shared_ptr<Wake>*>(data); });
  };
  view_ = std::make_unique<media::View>(track_, fresh);
  refresh();
}

void VideoView::refresh() {
  if (!view_) return;
  const auto latest = view_->picture();
  // A fresh View may have no picture yet, so the shape of the last one serves for choosing the
  // fit.
  const auto& known = latest ? latest : picture_;
  const Fit fit = known && size_.height ? look_.fit(known->shape, double(size_.width) / size_.height) : Fit::cover;
  const int scale = gtk_widget_get_scale_factor(root());
  view_->setArea(size_.width * scale, size_.height * scale, fit, mirrored_);
  const auto next = view_->picture();
  if (!next || next == picture_) return;
  picture_ = next;
  gtk_widget_queue_draw(root());
}

void VideoView::arrived() {
  refresh();
  tell();
}

void VideoView::tell() {
  if (told_ != bool(picture_)) shown_(told_ = bool(picture_));
}

void VideoView::layout(const GtkAllocation& area) {
  Custom::layout(area);
  size_ = {area.width, area.height};
  refresh();
}

/// Only the corners need a mask, which costs more than all the rest: so that is copied as it is.
static void fillRounded(cairo_t* cr, double x, double y, double width, double height, double radius) {
  // Three rectangles leave out the corners. For 100 x 50 with radius 8 they are 84 x 50 in the
  // middle and 8 x 34 at each side; with radius 0 the first covers all.
  cairo_rectangle(cr, x + radius, y, width - 2 * radius, height);
  cairo_rectangle(cr, x, y + radius, radius, height - 2 * radius);
  cairo_rectangle(cr, x + width - radius, y + radius, radius, height - 2 * radius);
  cairo_fill(cr);
  if (radius <= 0) return;
  const auto corner = [&](double centreX, double centreY, double from) {
    cairo_move_to(cr, centreX, centreY);
    cairo_arc(cr, centreX, centreY, radius, from, from + G_PI_2);
    cairo_fill(cr);
  };
  corner(x + radius, y + radius, G_PI);
  corner(x + width - radius, y + radius, -G_PI_2);
  corner(x + width - radius, y + height - radius, 0);
  corner(x + radius, y + height - radius, G_PI_2);
}

void VideoView::draw(cairo_t* cr, ui::Size size) {
  if (!picture_) return;
  const int scale = gtk_widget_get_scale_factor(root());
  // The surface borrows the pixels without a copy; picture_ keeps them alive.
  cairo_surface_t* surface = cairo_image_surface_create_for_data(
      reinterpret_cast<unsigned char*>(picture_->pixels.get()), CAIRO_FORMAT_RGB24, picture_->width,
      picture_->height, picture_->stride);
  cairo_surface_set_device_scale(surface, scale, scale);
  const double width = double(picture_->width) / scale, height = double(picture_->height) / scale;
  const int left = int(size.width - width) / 2, top = int(size.height - height) / 2;
  cairo_set_source_surface(cr, surface, left, top);
  // The further the picture lies inside the widget, the less the widget's corners cut into it:
  // radius 12 with a margin of 5 leaves 7, and from a margin of 12 on the corners are square.
  fillRounded(cr, left, top, width, height, std::max(0., look_.radius - std::max(left, top)));
  cairo_surface_destroy(surface);
}

}  // namespace app
