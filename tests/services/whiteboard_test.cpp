// How a whiteboard is seen: views, the eraser and pictures.
#include <gdk-pixbuf/gdk-pixbuf.h>
#include <gtest/gtest.h>

#include <random>

#include "services/whiteboard/picture.h"
#include "support/await.h"

namespace app {
namespace {

constexpr ui::Size kSize{1600, 900};

WbMark mark(const std::string& id, decltype(WbOp::what) what) {
  return std::make_shared<const WbOp>(WbOp{.id = id, .what = std::move(what)});
}

// A point on the board is given in parts of its width and height; a view adds a zoom and the board
// point at its upper left corner.
TEST(WhiteboardView, KeepsInPlaceWhatIsZoomedAndFitsWhatIsDrawn) {
  const WbViewport view{2, {0.1, -0.3}};
  const WbPoint point = view.toBoard(view.toScreen({0.7, 0.2}, kSize), kSize);
  EXPECT_NEAR(point.x, 0.7, 1e-9);
  EXPECT_NEAR(point.y, 0.2, 1e-9);
  // Dragging 160 of 1600 pixels to the right moves the origin 0.1 to the left; 90 of 900 pixels up
  // moves it 0.1 down.
  EXPECT_EQ(WbViewport().pannedBy({160, -90}, kSize), (WbViewport{1, {-0.1, 0.1}}));
  // The zoom stays between 0.1 and 8: 20 becomes 8, 0.01 becomes 0.1, and 3 is kept. In each case
  // the board point under the pointer must not move.
  for (const auto& [wanted, zoom] : std::map<double, double>{{20, 8}, {0.01, 0.1}, {3, 3}}) {
    const WbViewport zoomed = view.zoomedAt({400, 300}, kSize, wanted);
    EXPECT_EQ(zoomed.zoom, zoom);
    EXPECT_NEAR(zoomed.toBoard({400, 300}, kSize).x, view.toBoard({400, 300}, kSize).x, 1e-9);
    EXPECT_NEAR(zoomed.toBoard({400, 300}, kSize).y, view.toBoard({400, 300}, kSize).y, 1e-9);
  }
  EXPECT_EQ((WbViewport{1.256, {}}.percent()), 126);

  EXPECT_TRUE(WbViewport::fitTo(std::nullopt).isDefault());
  // An area without width can't be fitted, so the default view is used.
  EXPECT_TRUE(WbViewport::fitTo(WbRect{0.5, 0.1, 0.5, 0.9}).isDefault());
  const WbViewport fitted = WbViewport::fitTo(WbRect{0.25, 0.25, 0.75, 0.75});
  // The marks fill 0.5 * 1.76 = 0.88 of the view, which leaves 0.06 free on each side.
  EXPECT_DOUBLE_EQ(fitted.zoom, 1.76);
  // The view shows 1 / 1.76 of the board and is centred on 0.5, so it begins half of that to the
  // left.
  EXPECT_DOUBLE_EQ(fitted.origin.x, 0.5 - 0.5 / 1.76);
  // 0.88 / 0.001 would be 880, which the largest zoom cuts to 8.
  EXPECT_EQ(WbViewport::fitTo(WbRect{0.5, 0.5, 0.501, 0.501}).zoom, 8);
}

TEST(WhiteboardEraser, TakesWhatItTouchesAndNothingElse) {
  const std::vector<WbMark> marks{
      mark("quick line", WbStroke{.points = {{0.1, 0.1}, {0.9, 0.1}}}),
      mark("dot", WbStroke{.points = {{0.05, 0.9}}}),
      mark("frame", WbShape{.a = {0.7, 0.7}, .b = {0.3, 0.3}}),
      mark("word", WbText{.at = {0.45, 0.5}, .text = "Plan"}),
      mark("ellipse", WbShape{.kind = WbShapeKind::ellipse, .a = {0.8, 0.8}, .b = {1, 1}}),
      mark("wide", WbStroke{.width = 0.1, .points = {{0.8, 0.2}, {0.8, 0.6}}}),
      mark("nothing", WbStroke{.points = {}}),
  };
  // Moves the eraser from one point to the other with a reach of 0.02 and lists what it touched,
  // in the order of the marks.
  const auto hits = [&](WbPoint from, WbPoint to) {
    std::string ids;
    for (const WbMark& hit : hitTest(marks, from, to, 0.02)) ids += (ids.empty() ? "" : ", ") + hit->id;
    return ids;
  };
  const auto at = [&](WbPoint point) { return hits(point, point); };
  // The line has points at its two ends only, so the eraser has to be compared with the stretch
  // between them.
  EXPECT_EQ(at({0.5, 0.11}), "quick line");
  EXPECT_EQ(at({0.05, 0.91}), "dot");
  EXPECT_EQ(at({0.46, 0.515}), "word");
  EXPECT_EQ(at({0.4, 0.515}), "");  // left of the word, inside the frame
  EXPECT_EQ(at({0.55, 0.515}), "");
  // The frame was drawn from its lower right corner to the upper left. Its outline can be hit all
  // the same, while its inside can't.
  EXPECT_EQ(at({0.3, 0.5}), "frame");
  // The ellipse has its centre at 0.9, 0.9 and a radius of 0.1, so its top is at 0.8, which is
  // 0.01 away. The point in the next check is about 0.127 from the centre, 0.027 outside the
  // outline and out of reach.
  EXPECT_EQ(at({0.9, 0.81}), "ellipse");
  EXPECT_EQ(at({0.81, 0.81}), "");  // its frame's corner
  // This is 0.03 from the middle of the stroke, more than the eraser's reach, but half the
  // stroke's width adds 0.05.
  EXPECT_EQ(at({0.83, 0.4}), "wide");
  EXPECT_EQ(hits({0.5, 0.05}, {0.5, 0.4}), "quick line, frame");  // between two moves
}

TEST(WhiteboardRenderer, ShowsAllMarksInTheStoredPicture) {
  const auto boundsOfText = [](const char* text) { return *contentBounds({mark("a", WbText{.text = text})}); };
  EXPECT_GT(boundsOfText("wwww").right, 2 * boundsOfText("iiii").right);  // by its letters, not by their number
  EXPECT_FALSE(contentBounds({mark("a", WbStroke())}));

  // Pictures by colour: where somebody drew far outside, it is in the picture all the same.
  const auto pixelIn = [](const std::string& png, int x, int y) {
    // The loader owns the decoded picture, so it has to live until the pixel has been read.
    const std::unique_ptr<GdkPixbufLoader, void (*)(gpointer)> loader(gdk_pixbuf_loader_new(), g_object_unref);
    gdk_pixbuf_loader_write(loader.get(), reinterpret_cast<const guchar*>(png.data()), png.size(), nullptr);
    // Closing tells the loader that the data is complete; the picture is finished after that.
    gdk_pixbuf_loader_close(loader.get(), nullptr);
    GdkPixbuf* picture = gdk_pixbuf_loader_get_pixbuf(loader.get());
    EXPECT_EQ(gdk_pixbuf_get_width(picture), 1600);
    EXPECT_EQ(gdk_pixbuf_get_height(picture), 900);
    // Rows can be padded, so the way down goes by the row stride and not by the width.
    const guint8* at = gdk_pixbuf_read_pixels(picture) + y * gdk_pixbuf_get_rowstride(picture) +
                       x * gdk_pixbuf_get_n_channels(picture);
    // Red, green and blue in one number, as in 0xRRGGBB; transparency is left out.
    return (at[0] << 16) + (at[1] << 8) + at[2];
  };
  EXPECT_EQ(pixelIn(renderBoardPng({}), 800, 450), 0xFDFDFD);
  // The stroke lies far outside the board, which ends at 1. The picture is fitted to it, so its
  // middle falls on pixel 800, 450. The 0x80 at the front of the colour must not make it paler.
  const WbMark stroke = mark("a", WbStroke{.color = 0x802563EB, .width = 0.1, .points = {{3, 3}, {3.2, 3.2}}});
  EXPECT_EQ(pixelIn(renderBoardPng({stroke}), 800, 450), 0x2563EB);
  const WbMark highlighter =
      mark("b", WbStroke{0xFFFFFF00, 0.2, WbStrokeTool::highlighter, {{3, 3}, {3.2, 3.2}, {3, 3}}});
  // Yellow has full red and green but no blue. The stroke below therefore keeps its red and green,
  // and the shift drops the blue that is lost.
  EXPECT_EQ(pixelIn(renderBoardPng({stroke, highlighter}), 800, 450) >> 8, 0x2563);  // still readable below yellow

  WbStroke longer = *highlighter->as<WbStroke>();  // painted in pieces, but no darker where it crosses itself
  // Adds 400 points over the same line. If the pieces were laid over each other one by one, the
  // colour would grow stronger with each crossing.
  for (int i = 0; i < 200; ++i) longer.points.insert(longer.points.end(), {{3.2, 3.2}, {3, 3}});
  EXPECT_NEAR(pixelIn(renderBoardPng({mark("c", longer)}), 800, 450), pixelIn(renderBoardPng({highlighter}), 800, 450),
              1);
}

/// A canvas that is drawn again only where it is told to.
struct Canvas {
  explicit Canvas(int deviceScale)
      : scale(deviceScale),
        surface(cairo_image_surface_create(CAIRO_FORMAT_RGB24, kCanvas.width * scale, kCanvas.height * scale),
                cairo_surface_destroy) {
    // Drawing goes on in units of 640 by 360; at a scale of 2 the surface has 1280 by 720 pixels.
    cairo_surface_set_device_scale(surface.get(), scale, scale);
  }
  void draw(const cairo_region_t* where) {
    cairo_t* cr = cairo_create(surface.get());
    for (int i = 0; i < cairo_region_num_rectangles(where); ++i) {
      cairo_rectangle_int_t box;
      cairo_region_get_rectangle(where, i, &box);
      cairo_rectangle(cr, box.x, box.y, box.width, box.height);
    }
    // Limits the painting to the boxes reported as changed. A change that the picture fails to
    // report stays visible as old pixels, which is what the comparison looks for.
    cairo_clip(cr);
    picture.paint(cr);
    cairo_destroy(cr);
  }
  /// How many pixels look different from the same scene, painted at once. Where cairo has cut lines, some edges vary.
  int pixelsUnlike(const WbPicture::Scene& scene) const {
    Canvas fresh(scale);
    cairo_t* cr = cairo_create(fresh.surface.get());
    paintPaper(cr);
    paintMarks(cr, scene.marks, scene.size, scene.view);
    cairo_destroy(cr);
    int different = 0;
    const auto* ours = cairo_image_surface_get_data(surface.get());
    const auto* theirs = cairo_image_surface_get_data(fresh.surface.get());
    for (int pixel = 0; pixel < kCanvas.width * kCanvas.height * scale * scale; ++pixel) {
      // A pixel has four bytes, and the fourth is unused in this format. Differences of up to 24
      // out of 255 in a colour are let pass.
      const auto isUnlike = [&](int part) { return std::abs(ours[4 * pixel + part] - theirs[4 * pixel + part]) > 24; };
      different += isUnlike(0) || isUnlike(1) || isUnlike(2);
    }
    return different;
  }

  static constexpr ui::Size kCanvas{640, 360};
  // Has to stand before surface, whose size is worked out from it.
  const int scale;
  const std::shared_ptr<cairo_surface_t> surface;
  // Declared last so that it is destroyed first, while the surface its callback draws on still
  // exists. The callback holds a pointer to this canvas, which therefore must not be moved.
  WbPicture picture{[this](const cairo_region_t* where) { draw(where); }};
};

// Other marks: --gtest_random_seed=N
TEST(WhiteboardPicture, IsTheSameAsIfAllHadBeenPaintedAnew) {
  std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
  const auto part = [&] { return std::uniform_real_distribution<>(0, 1)(random); };
  const auto anyMark = [&] {
    const auto color = static_cast<std::uint32_t>(0xFF000000 | random());
    const double width = 0.03 * part();
    const WbPoint a{part(), part()}, b{part(), part()};
    switch (random() % 4) {
      case 0:
        return mark("", WbStroke{color, width, static_cast<WbStrokeTool>(random() % 2), {a, b, {part(), part()}}});
      case 1:
        return mark("", WbText{color, 0.1 * part(), a, "Release plan"});
      default:
        return mark("", WbShape{color, width, static_cast<WbShapeKind>(random() % 4), a, b});
    }
  };
  for (const int scale : {1, 2}) {
    Canvas canvas(scale);
    WbPicture::Scene scene{.size = Canvas::kCanvas, .scale = scale};
    for (int step = 0; step < 40; ++step) {
      // Of ten kinds, 0 changes the view, 1 clears the board and 2 adds 250 marks at once. From 3
      // on one mark is added, and from 7 on one is taken away first.
      const auto kind = random() % 10;
      if (kind == 0) scene.view = {0.5 + 2 * part(), {part() / 2, part() / 2}};
      // Clearing above 400 marks bounds the work: with 250 added at once, there are at most 650.
      if (kind == 1 || scene.marks.size() > 400) scene.marks.clear();
      if (kind == 2) std::generate_n(std::back_inserter(scene.marks), 250, anyMark);  // a stored board
      if (kind > 6 && !scene.marks.empty())
        scene.marks.erase(scene.marks.begin() + long(random() % scene.marks.size()));
      if (kind > 2) scene.marks.push_back(anyMark());
      canvas.picture.show(scene);
      // Two scenes in three are not waited for, so the next one arrives in the middle of the work.
      if (random() % 3 > 0) continue;  // more comes while it is being painted
      ASSERT_TRUE(waitFor([&] { return canvas.picture.isUpToDate(); }));
      ASSERT_LE(canvas.pixelsUnlike(scene), 20) << "step " << step;
    }
  }
}

TEST(WhiteboardPicture, ShowsWhatIsNewAlsoWhileItMoves) {
  Canvas canvas(1);
  WbPicture::Scene scene{.size = Canvas::kCanvas};
  // The same mark 2000 times makes a full repaint slow. It lies at 0.9, away from the place that
  // is looked at later.
  scene.marks.assign(2000, mark("", WbShape{.color = 0xFF000000, .width = 0.01, .a = {0, 0.9}, .b = {1, 0.9}}));
  canvas.picture.show(scene);
  ASSERT_TRUE(waitFor([&] { return canvas.picture.isUpToDate(); }));
  scene.view = scene.view.pannedBy({40, 20}, scene.size);
  canvas.picture.show(scene);
  // Added while the moved view is still being painted; it must not wait for the 2000 others.
  scene.marks.push_back(mark("", WbStroke{.color = 0xFF2563EB, .width = 0.1, .points = {{0.4, 0.4}, {0.6, 0.4}}}));
  canvas.picture.show(scene);
  // Shows that the repaint is still going on, so the pixel below was not simply read after the
  // end.
  EXPECT_FALSE(canvas.picture.isUpToDate());
  // The view moved by 40 and 20 pixels, so the middle of the stroke is at 0.5 * 640 + 40 = 360 and
  // 0.4 * 360 + 20 = 164.
  const WbPoint at = scene.view.toScreen({0.5, 0.4}, scene.size);
  const auto* pixels = reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(canvas.surface.get()));
  // One number for each pixel, with rows as long as the canvas is wide since the scale is 1. The
  // mask takes off the unused byte.
  EXPECT_EQ(pixels[int(at.y) * scene.size.width + int(at.x)] & 0xFFFFFF, 0x2563EB);
}

}  // namespace
}  // namespace app
