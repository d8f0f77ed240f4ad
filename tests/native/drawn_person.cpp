/*
 * Draws a test scene with cairo: a room, and before it a person whose shapes are filled a second
 * time in white on another canvas, which gives the true mask. The finished picture is then lit and
 * made noisy byte by byte, while the mask stays as drawn. Further functions turn such a picture
 * into a video frame, compare two masks and write a PNG. The noise is drawn once from a fixed
 * start, so the same pose gives the same picture again within a run.
 */
#include "native/drawn_person.h"

#include <cairo.h>
#include <libyuv.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace drawn {
namespace {

struct Canvas {
  cairo_surface_t* surface;
  cairo_t* cr;

  // The context is made from the surface, so the surface has to be declared first.
  explicit Canvas(cairo_format_t format)
      : surface(cairo_image_surface_create(format, kWidth, kHeight)), cr(cairo_create(surface)) {}
  ~Canvas() {
    cairo_destroy(cr);
    cairo_surface_destroy(surface);
  }
  // Copies row by row, because a cairo row may be longer than its pixels. The number of bytes per
  // pixel must fit the format: 4 for RGB24, 1 for A8. The flush finishes pending drawing before
  // the memory is read.
  std::vector<uint8_t> bytes(int each) const {
    cairo_surface_flush(surface);
    const uint8_t* data = cairo_image_surface_get_data(surface);
    const int stride = cairo_image_surface_get_stride(surface);
    std::vector<uint8_t> all;
    for (int y = 0; y < kHeight; ++y) all.insert(all.end(), data + y * stride, data + y * stride + kWidth * each);
    return all;
  }
};

void room(cairo_t* cr, const Colours& colours) {
  const auto& [r, g, b] = colours.wall;
  cairo_pattern_t* wall = cairo_pattern_create_linear(0, 0, kWidth, kHeight);
  cairo_pattern_add_color_stop_rgb(wall, 0, r, g, b);
  // The wall darkens towards the lower right: the default .80, .78, .73 ends near .62, .62, .60.
  cairo_pattern_add_color_stop_rgb(wall, 1, r * .775, g * .795, b * .82);
  cairo_set_source(cr, wall);
  cairo_paint(cr);
  cairo_pattern_destroy(wall);
  const auto box = [&](double x, double y, double w, double h, double red, double green, double blue) {
    cairo_set_source_rgb(cr, red, green, blue);
    cairo_rectangle(cr, x, y, w, h);
    cairo_fill(cr);
  };
  const auto& [doorR, doorG, doorB] = colours.door;
  box(90, 90, 230, 300, doorR, doorG, doorB);  // of a cupboard
  box(105, 105, 200, 270, doorR + .10, doorG + .09, doorB + .07);
  box(960, 110, 220, 150, .25, .25, .27);  // a picture
  box(972, 122, 196, 126, .45, .62, .72);
  box(930, 420, 270, 14, .40, .30, .22);  // a shelf with books
  // Tops at 330, 338 and 346 with heights of 90, 82 and 74, so that all the books stand on the
  // shelf at 420.
  for (int i = 0; i < 8; ++i) box(945 + i * 28, 330 + i % 3 * 8, 22, 90 - i % 3 * 8, .3 + i * .07, .35, .7 - i * .06);
}

// The same shapes give the picture and, all in white, the outline.
void person(cairo_t* cr, const Pose& pose, bool outline) {
  const auto fill = [&](double r, double g, double b) {
    // Full alpha is what becomes 255 in the A8 canvas. Filling also empties the path, so the next
    // shape starts afresh.
    outline ? cairo_set_source_rgba(cr, 1, 1, 1, 1) : cairo_set_source_rgb(cr, r, g, b);
    cairo_fill(cr);
  };
  const auto paint = [&](const Colour& colour, double light = 1) {
    fill(colour[0] * light, colour[1] * light, colour[2] * light);
  };
  // Bound by position: the names must keep the order of the fields in Colours.
  const auto& [wall, door, shirt, hair, skin] = pose.colours;
  // Only adds to the path, so several ovals can be filled by one paint. The new sub-path keeps
  // cairo from joining an oval to the one before it by a line.
  const auto oval = [&](double x, double y, double rx, double ry) {
    cairo_save(cr);
    cairo_translate(cr, x, y);
    cairo_scale(cr, rx, ry);
    cairo_new_sub_path(cr);
    cairo_arc(cr, 0, 0, 1, 0, 2 * M_PI);
    cairo_restore(cr);
  };
  cairo_save(cr);
  // From here on 0, 0 is the middle of the head. The chest reaches down to 700, far below the
  // picture, so it has no visible lower end even when the person is moved up.
  cairo_translate(cr, 640 + pose.x, 330 + pose.y);

  // shoulders and chest
  cairo_move_to(cr, -290, 700);
  cairo_curve_to(cr, -285, 330, -250, 250, -95, 205);
  cairo_curve_to(cr, -40, 235, 40, 235, 95, 205);
  cairo_curve_to(cr, 250, 250, 285, 330, 290, 700);
  paint(shirt);
  // neck
  cairo_move_to(cr, -62, 90);
  cairo_line_to(cr, -66, 215);
  cairo_curve_to(cr, -30, 250, 30, 250, 66, 215);
  cairo_line_to(cr, 62, 90);
  paint(skin, .87);

  cairo_save(cr);
  // Turns the head about a point in the neck, 120 below the origin; neck and shoulders, already
  // drawn, stay upright.
  cairo_translate(cr, 0, 120);
  cairo_rotate(cr, pose.tilt);
  cairo_translate(cr, 0, -120);
  oval(0, -40, 128, 150);  // hair
  paint(hair);
  oval(-112, 10, 16, 30);  // ears
  oval(112, 10, 16, 30);
  paint(skin, .89);
  oval(0, 8, 108, 138);  // face
  paint(skin);
  // The features lie within shapes that are already filled and would add nothing to the outline.
  if (!outline) {
    cairo_arc(cr, 0, -20, 112, M_PI, 2 * M_PI);  // the fringe
    cairo_curve_to(cr, 60, -75, -60, -75, -112, -20);
    paint(hair);
    for (const int side : {-1, 1}) {
      oval(side * 42, 0, 17, 10);
      fill(.97, .97, .97);
      oval(side * 42, 0, 8, 9);
      fill(.20, .14, .10);
      cairo_rectangle(cr, side * 42 - 22, -26, 44, 7);
      fill(.22, .15, .10);
    }
    cairo_move_to(cr, -4, 10);
    cairo_line_to(cr, -16, 48);
    cairo_line_to(cr, 14, 48);
    paint(skin, .89);
    oval(0, 84, 36, 10);
    fill(.70, .32, .30);
  }
  cairo_restore(cr);

  // Drawn after the restore, so the arm moves with the body but does not tilt with the head.
  if (pose.hand) {
    cairo_move_to(cr, 150, 262);  // the sleeve, from the shoulder to the elbow and up
    cairo_curve_to(cr, 230, 300, 250, 330, 262, 250);
    cairo_line_to(cr, 366, 262);
    cairo_curve_to(cr, 372, 380, 340, 470, 250, 480);
    cairo_close_path(cr);
    paint(shirt);
    cairo_move_to(cr, 264, 254);  // the forearm
    cairo_line_to(cr, 276, 90);
    cairo_line_to(cr, 340, 90);
    cairo_line_to(cr, 364, 264);
    paint(skin, .95);
    oval(308, 50, 46, 56);
    // Four fingers 24 apart, the outer two 12 lower than the middle ones.
    for (int i = 0; i < 4; ++i) oval(272 + i * 24, i == 0 || i == 3 ? -22 : -34, 12, 46);
    oval(256, 44, 13, 36);
    paint(skin);
  }
  cairo_restore(cr);
}

}  // namespace

// Without a person the outline stays as cairo creates it, all 0.
Picture draw(const Pose& pose) {
  Canvas picture(CAIRO_FORMAT_RGB24), outline(CAIRO_FORMAT_A8);
  room(picture.cr, pose.colours);
  if (pose.person) {
    person(picture.cr, pose, false);
    person(outline.cr, pose, true);
  }
  Picture drawn{picture.bytes(4), outline.bytes(1)};
  static const auto kNoise = [] {
    std::mt19937 random;
    std::normal_distribution<float> normal;
    std::vector<float> samples(65521);
    std::generate(samples.begin(), samples.end(), [&] { return normal(random); });
    return samples;
  }();
  // The seed chooses where in the samples to begin: 0 for seed 0, 7919 for seed 1. A picture goes
  // round them some 56 times, and as a row of 5120 bytes does not divide 65521, the repeats do not
  // line up in columns.
  size_t next = pose.seed * 7919;
  for (uint8_t& value : drawn.pixels) {
    // Noise comes after the light and is not dimmed with it: 200 at light .25 with noise 4 and a
    // sample of 1.5 gives 50 + 6 = 56.
    const float lit = value * pose.light + kNoise[next++ % kNoise.size()] * pose.noise;
    value = uint8_t(std::clamp(lit, 0.f, 255.f));
  }
  // RGB24 leaves the fourth byte undefined, and the loop above has changed it too.
  for (size_t i = 3; i < drawn.pixels.size(); i += 4) drawn.pixels[i] = 255;
  return drawn;
}

media::FramePtr frame(const Picture& picture) {
  auto made = std::make_shared<media::FrameBuffer>(kWidth, kHeight, 0);
  // What libyuv calls ARGB lies in memory as B, G, R, A, the order of the pixels here.
  libyuv::ARGBToI420(picture.pixels.data(), kWidth * 4, made->data(0), made->stride[0], made->data(1), made->stride[1],
                     made->data(2), made->stride[2], kWidth, kHeight);
  return made;
}

// Shared area divided by joint area: 90 pixels in both and 100 in either give .9. Two empty masks
// count as equal. The second mask must be at least as long as the first.
double overlap(const std::vector<uint8_t>& a, const std::vector<uint8_t>& b) {
  size_t both = 0, either = 0;
  for (size_t i = 0; i < a.size(); ++i) {
    both += a[i] >= 128 && b[i] >= 128;
    either += a[i] >= 128 || b[i] >= 128;
  }
  return either == 0 ? 1 : double(both) / either;
}

void savePng(const std::string& path, const std::vector<uint8_t>& pixels, int width, int height) {
  // Cairo wants memory it may write to, and the copy has to outlive the surface.
  auto copy = pixels;
  cairo_surface_t* surface =
      cairo_image_surface_create_for_data(copy.data(), CAIRO_FORMAT_RGB24, width, height, width * 4);
  cairo_surface_write_to_png(surface, path.c_str());
  cairo_surface_destroy(surface);
}

}  // namespace drawn
