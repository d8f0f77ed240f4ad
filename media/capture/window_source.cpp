#include "media/capture/window_source.h"

#include <gst/base/gstpushsrc.h>
#include <gst/video/video.h>
#include <sys/shm.h>

#include <algorithm>
#include <bit>
#include <chrono>
#include <memory>
#include <semaphore>
#include <utility>

#include "media/capture/pipeline.h"

// Xlib has macros for everything.
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XShm.h>
#include <X11/extensions/Xcomposite.h>
#include <X11/extensions/Xfixes.h>

namespace media {
namespace {

/// A picture in memory that the X server writes into.
struct Canvas {
  XShmSegmentInfo shared{};
  const Visual& colours;  // the image's own masks go with the first picture: a pixmap has none
  XImage* const image;

  Canvas(Display* display, const XWindowAttributes& like)
      : colours(*like.visual),
        image(XShmCreateImage(display, like.visual, like.depth, ZPixmap, nullptr, &shared, like.width, like.height)) {
    shared.shmid = shmget(IPC_PRIVATE, size(), IPC_CREAT | 0600);
    shared.shmaddr = static_cast<char*>(shmat(shared.shmid, nullptr, 0));
    if (!isThere()) return;
    image->data = shared.shmaddr;
    XShmAttach(display, &shared);
    XSync(display, False);
    shmctl(shared.shmid, IPC_RMID, nullptr);  // once nobody uses it any more
  }
  ~Canvas() {
    if (isThere()) shmdt(shared.shmaddr);
    XDestroyImage(image);
  }
  Canvas(const Canvas&) = delete;

  bool isThere() const { return shared.shmaddr != reinterpret_cast<char*>(-1); }
  size_t size() const { return size_t(image->bytes_per_line) * image->height; }
};

class Capture {
 public:
  explicit Capture(Window window) : window_(window) {}
  ~Capture() {
    if (display_) XCloseDisplay(display_);
  }
  Capture(const Capture&) = delete;

  bool isConnected() const { return display_; }

  /// Waits for the next picture's time. False if stopped meanwhile.
  bool wait(int fps) {
    const auto now = std::chrono::steady_clock::now();
    next_ = std::max(next_ + std::chrono::microseconds(G_USEC_PER_SEC / fps), now);
    return !stopped_.try_acquire_until(next_);
  }
  void stop() { stopped_.release(); }

  GstFlowReturn take(GstBaseSrc* source, int fps, GstBuffer** to) {
    XWindowAttributes now;
    if (!XGetWindowAttributes(display_, window_, &now)) return GST_FLOW_ERROR;
    if (!canvas_ || canvas_->image->width != now.width || canvas_->image->height != now.height) {
      if (canvas_) XShmDetach(display_, &canvas_->shared);
      canvas_ = std::make_shared<Canvas>(display_, now);
      if (!canvas_->isThere()) return GST_FLOW_ERROR;
      if (!tellFormat(source, fps)) return GST_FLOW_NOT_NEGOTIATED;
    }
    if (now.map_state == IsViewable) read(now.border_width);
    *to = gst_buffer_new_wrapped_full(GST_MEMORY_FLAG_READONLY, canvas_->image->data, canvas_->size(), 0,
                                      canvas_->size(), new std::shared_ptr(canvas_),
                                      [](gpointer canvas) { delete static_cast<std::shared_ptr<Canvas>*>(canvas); });
    return GST_FLOW_OK;
  }

 private:
  bool tellFormat(GstBaseSrc* source, int fps) const {
    const XImage& image = *canvas_->image;
    const Visual& colours = canvas_->colours;
    const auto red = unsigned(colours.red_mask), green = unsigned(colours.green_mask),
               blue = unsigned(colours.blue_mask);
    const auto format = gst_video_format_from_masks(image.depth, image.bits_per_pixel,
                                                    image.byte_order == LSBFirst ? G_LITTLE_ENDIAN : G_BIG_ENDIAN, red,
                                                    green, blue, ~(red | green | blue));
    GstVideoInfo info;
    if (!gst_video_info_set_format(&info, format, image.width, image.height)) return false;
    info.fps_n = fps;
    g_autoptr(GstCaps) caps = gst_video_info_to_caps(&info);
    return gst_base_src_set_caps(source, caps);
  }

  void read(int border) {
    // Named each time: a window gets another one with each size, and whenever it is shown again.
    const Pixmap pixmap = XCompositeNameWindowPixmap(display_, window_);
    const Drawable from = pixmap ? pixmap : window_;
    if (!pixmap) border = 0;
    XImage* const image = canvas_->image;
    // The second way is for an X server that shares no memory with us.
    if (XShmGetImage(display_, from, image, border, border, AllPlanes) ||
        XGetSubImage(display_, from, border, border, image->width, image->height, AllPlanes, ZPixmap, image, 0, 0))
      drawPointer();
    if (pixmap) XFreePixmap(display_, pixmap);
  }

  void drawPointer() {
    XImage* const image = canvas_->image;
    Window root, child;
    int x, y, ignored;
    unsigned buttons;
    if (!XQueryPointer(display_, window_, &root, &child, &ignored, &ignored, &x, &y, &buttons) || x < 0 || y < 0 ||
        x >= image->width || y >= image->height)
      return;
    XFixesCursorImage* const pointer = XFixesGetCursorImage(display_);
    if (!pointer) return;
    const int left = x - pointer->xhot, top = y - pointer->yhot;
    for (int row = std::max(0, -top); row < std::min<int>(pointer->height, image->height - top); ++row)
      for (int column = std::max(0, -left); column < std::min<int>(pointer->width, image->width - left); ++column)
        draw(pointer->pixels[row * pointer->width + column], left + column, top + row);
    XFree(pointer);
  }

  /// ARGB, already multiplied with its alpha.
  void draw(unsigned long colour, int x, int y) {
    XImage* const image = canvas_->image;
    const unsigned long below = XGetPixel(image, x, y), through = 255 - (colour >> 24 & 255);
    const auto mix = [&](unsigned long mask, int bits) {
      const int shift = std::countr_zero(mask);
      return ((below & mask) >> shift) * through / 255 + (colour >> bits & 255) * (mask >> shift) / 255 << shift;
    };
    const Visual& colours = canvas_->colours;
    XPutPixel(image, x, y, mix(colours.red_mask, 16) | mix(colours.green_mask, 8) | mix(colours.blue_mask, 0));
  }

  Display* const display_ = XOpenDisplay(nullptr);
  const Window window_;
  std::shared_ptr<Canvas> canvas_;
  std::chrono::steady_clock::time_point next_;
  std::counting_semaphore<> stopped_{0};
};

struct WindowSource {
  GstPushSrc parent;
  Window window;
  int fps;
  Capture* capture;  // from start to stop
};
using WindowSourceClass = GstPushSrcClass;

G_DEFINE_TYPE(WindowSource, window_source, GST_TYPE_PUSH_SRC)

WindowSource& sourceOf(gpointer element) { return *static_cast<WindowSource*>(element); }

void window_source_class_init(WindowSourceClass* type) {
  g_autoptr(GstCaps) any = gst_caps_new_empty_simple("video/x-raw");
  gst_element_class_add_pad_template(GST_ELEMENT_CLASS(type),
                                     gst_pad_template_new("src", GST_PAD_SRC, GST_PAD_ALWAYS, any));
  GstBaseSrcClass* const base = GST_BASE_SRC_CLASS(type);
  base->negotiate = [](GstBaseSrc*) -> gboolean { return TRUE; };  // the first picture tells
  base->start = [](GstBaseSrc* self) -> gboolean {
    WindowSource& source = sourceOf(self);
    auto capture = std::make_unique<Capture>(source.window);
    if (!capture->isConnected()) return FALSE;
    source.capture = capture.release();
    return TRUE;
  };
  base->stop = [](GstBaseSrc* self) -> gboolean {
    delete std::exchange(sourceOf(self).capture, nullptr);
    return TRUE;
  };
  base->unlock = [](GstBaseSrc* self) -> gboolean {
    sourceOf(self).capture->stop();
    return TRUE;
  };
  type->create = [](GstPushSrc* self, GstBuffer** to) {
    WindowSource& source = sourceOf(self);
    return source.capture->wait(source.fps) ? source.capture->take(GST_BASE_SRC(self), source.fps, to)
                                            : GST_FLOW_FLUSHING;
  };
}

void window_source_init(WindowSource* source) {
  gst_base_src_set_live(GST_BASE_SRC(source), TRUE);
  gst_base_src_set_format(GST_BASE_SRC(source), GST_FORMAT_TIME);
}

}  // namespace

GstElement* windowSource(unsigned long window, int fps) {
  startGStreamer();
  auto* const made = static_cast<WindowSource*>(g_object_new(window_source_get_type(), nullptr));
  made->window = window;
  made->fps = fps;
  return GST_ELEMENT(made);
}

}  // namespace media
