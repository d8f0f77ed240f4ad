#include "ui/widgets/room/stage/video_view.h"

#include <algorithm>
#include <atomic>

namespace app {

/// In the mini window and in strips, nobody sees when exactly a picture comes: every second frame is enough.
constexpr int kSmall = 240;

/// How the thread that brings the pictures reaches the main thread. Only the first picture wakes it. As long as others
/// follow, the frame clock looks for them. Else nine people would wake it 270 times a second.
struct VideoView::Wake {
  enum Pictures { rest, flow, fresh };
  std::atomic<Pictures> pictures = rest;
  VideoView* view;  // main thread only; null once it is gone
};

VideoView::VideoView(Look look) : look_(std::move(look)), wake_(std::make_shared<Wake>()) {
  wake_->view = this;
  ui::on(root(), "map", [this] { open(); });
  ui::on(root(), "unmap", [this] { view_.reset(); });
  ui::on(root(), "notify::scale-factor", [this] { refresh(); });
}

VideoView::~VideoView() { wake_->view = nullptr; }

void VideoView::setTrack(std::shared_ptr<media::VideoTrack> track, bool mirrored) {
  if (track == track_ && mirrored == mirrored_) return;
  mirrored_ = mirrored;
  track_ = std::move(track);
  open();
  if (track_ || !picture_) return;
  picture_.reset();
  gtk_widget_queue_draw(root());
  tell();
}

void VideoView::open() {
  view_.reset();
  if (!track_ || !gtk_widget_get_mapped(root())) return;
  const auto fresh = [wake = wake_] {
    if (wake->pictures.exchange(Wake::fresh) != Wake::rest) return;
    g_idle_add_full(
        G_PRIORITY_DEFAULT,
        [](gpointer data) -> gboolean {
          if (auto* view = (*static_cast<std::shared_ptr<Wake>*>(data))->view) view->follow();
          return G_SOURCE_REMOVE;
        },
        new std::shared_ptr(wake), [](gpointer data) { delete static_cast<std::shared_ptr<Wake>*>(data); });
  };
  view_ = std::make_unique<media::View>(track_, fresh);
  refresh();
}

void VideoView::follow() {
  const auto look = +[](GtkWidget*, GdkFrameClock* clock, gpointer data) -> gboolean {
    auto* self = static_cast<VideoView*>(data);
    // All of them in the same frames: how often something is drawn costs more than how much.
    if (self->size_.width <= kSmall && gdk_frame_clock_get_frame_counter(clock) % 2) return G_SOURCE_CONTINUE;
    auto& pictures = self->wake_->pictures;
    auto expected = Wake::fresh;
    if (pictures.compare_exchange_strong(expected, Wake::flow)) {
      self->framesWithout_ = 0;
      self->arrived();
      return G_SOURCE_CONTINUE;
    }
    constexpr int kPatience = 20;  // frames, so that a slow camera wakes nobody either
    if (++self->framesWithout_ < kPatience) return G_SOURCE_CONTINUE;
    expected = Wake::flow;
    return !pictures.compare_exchange_strong(expected, Wake::rest);
  };
  arrived();
  framesWithout_ = 0;
  gtk_widget_add_tick_callback(root(), look, this, nullptr);
}

void VideoView::refresh() {
  if (!view_) return;
  const auto latest = view_->picture();
  const auto& known = latest ? latest : picture_;
  const Fit fit = known && size_.height ? look_.fit(known->shape, double(size_.width) / size_.height) : Fit::cover;
  const int scale = gtk_widget_get_scale_factor(root());
  view_->setArea({size_.width * scale, size_.height * scale, look_.radius * scale, fit, mirrored_, zoom_});
  const auto next = view_->picture();
  if (!next || next == picture_) return;
  picture_ = next;
  gtk_widget_queue_draw(root());
}

void VideoView::setRadius(int radius) {
  look_.radius = radius;
  refresh();
}

/// The size of the whole picture before it is zoomed, with what is cut off.
std::pair<double, double> VideoView::wholeSize() const {
  const double width = std::max(size_.width, 1), height = std::max(size_.height, 1);
  if (!picture_) return {width, height};
  const bool fillsWidth =
      (look_.fit(picture_->shape, width / height) == Fit::cover) == (picture_->shape < width / height);
  return fillsWidth ? std::pair(width, width / picture_->shape) : std::pair(height * picture_->shape, height);
}

void VideoView::zoomBy(double factor, double x, double y) {
  const auto [width, height] = wholeSize();
  const double scale = std::clamp(zoom_.scale * factor, 1., 4.), change = 1 / zoom_.scale - 1 / scale;
  setZoom(
      {scale, zoom_.x + (x - size_.width / 2.) / width * change, zoom_.y + (y - size_.height / 2.) / height * change});
}

void VideoView::drag(double x, double y) {
  const auto [width, height] = wholeSize();
  setZoom({zoom_.scale, zoom_.x - x / width / zoom_.scale, zoom_.y - y / height / zoom_.scale});
}

void VideoView::setZoom(media::View::Zoom zoom) {
  const auto [width, height] = wholeSize();
  const auto within = [&](double middle, double room, double whole) {
    const double half = std::min(.5, room / whole / zoom.scale / 2);  // of what is seen
    return std::clamp(middle, half, 1 - half);
  };
  zoom_ = {zoom.scale, within(zoom.x, size_.width, width), within(zoom.y, size_.height, height)};
  refresh();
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

bool VideoView::fillsArea() const {
  const int scale = gtk_widget_get_scale_factor(root());
  return picture_ && picture_->width == size_.width * scale && picture_->height == size_.height * scale;
}

void VideoView::draw(cairo_t* cr, ui::Size size) {
  if (!picture_) return;
  const double scale = gtk_widget_get_scale_factor(root());
  const double width = picture_->width / scale, height = picture_->height / scale;
  cairo_translate(cr, int(size.width - width) / 2, int(size.height - height) / 2);
  // Without corners it is copied as it is. With them, too, it goes to the display in one piece: each one costs.
  cairo_surface_t* surface = cairo_image_surface_create_for_data(
      reinterpret_cast<unsigned char*>(picture_->pixels.get()),
      picture_->radius ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24, picture_->width, picture_->height, picture_->stride);
  cairo_surface_set_device_scale(surface, scale, scale);
  cairo_set_source_surface(cr, surface, 0, 0);
  cairo_surface_destroy(surface);
  cairo_rectangle(cr, 0, 0, width, height);
  cairo_fill(cr);
}

}  // namespace app
