#include "ui/widgets/meetings/qr_code.h"

#include <qrencode.h>

#include <algorithm>

using namespace ui;

namespace app {

constexpr int kQuiet = 4;  // modules of white on every side, without which many phones find nothing

QrCode::QrCode(const std::string& name, int side) : side_(side) {
  root().align(kCenter, kCenter).role(ATK_ROLE_IMAGE).label(name);
}

void QrCode::setText(const std::string& text) {
  if (std::exchange(text_, text) != text) gtk_widget_queue_draw(root());
}

void QrCode::setSide(int side) {
  if (std::exchange(side_, side) != side) gtk_widget_queue_resize(root());
}

void QrCode::draw(cairo_t* cr, Size size) {
  const std::shared_ptr<QRcode> code(QRcode_encodeString8bit(text_.c_str(), 0, QR_ECLEVEL_M), QRcode_free);
  cairo_set_source_rgb(cr, 1, 1, 1);
  cairo_paint(cr);
  if (!code) return;  // too long for any code
  // Whole pixels of the screen: blurred edges are hard to read.
  const int scale = gtk_widget_get_scale_factor(root()), modules = code->width + 2 * kQuiet;
  const int room = std::min(size.width, size.height) * scale, module = std::max(1, room / modules);
  const int start = (room - module * modules) / 2 + kQuiet * module;
  cairo_scale(cr, 1. / scale, 1. / scale);
  for (int i = 0; i < code->width * code->width; ++i) {
    if (!(code->data[i] & 1)) continue;
    cairo_rectangle(cr, start + i % code->width * module, start + i / code->width * module, module, module);
  }
  cairo_set_source_rgb(cr, 0, 0, 0);
  cairo_fill(cr);
}

}  // namespace app
