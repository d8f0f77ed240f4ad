/*
 * Keeps a painted sheet of the whiteboard and brings it up to the wanted scene with as little
 * painting as possible. show() paints quick scenes at once; otherwise addWhatIsNew() paints the
 * difference into the sheet, and paintAnew() makes a new one in the background if that isn't
 * enough. Until then paint() moves and stretches the old sheet to the wanted view. `sheet_.scene`
 * tells what the sheet shows and `wanted_` what it should show; every comparison rests on these
 * two.
 */
#include "services/whiteboard/picture.h"

#include <algorithm>
#include <cmath>

namespace app {
namespace {

constexpr double kQuick = 6;  // milliseconds: so much is painted at once
constexpr double kLong = 50;  // the same for what is new, or lies below what is erased
constexpr int kTile = 16;

using Region = std::unique_ptr<cairo_region_t, void (*)(cairo_region_t*)>;

/// The pixels of a canvas on which marks have ink, as tiles. That is less than the rectangle around a mark: for a frame
/// around the whole board, the rectangle would be everything.
class Tiles {
 public:
  explicit Tiles(const WbPicture::Scene& scene)
      : scene_(scene), columns_(scene.size.width / kTile + 1), rows_(scene.size.height / kTile + 1) {
    taken_.resize(static_cast<std::size_t>(columns_) * static_cast<std::size_t>(rows_));
  }

  void add(const WbOp& mark) {
    if (const auto* text = mark.as<WbText>()) {
      if (const auto bounds = boundsOf(mark, scene_.size); bounds && !text->text.empty()) {
        take(onScreen({bounds->left, bounds->top}), onScreen({bounds->right, bounds->bottom}), 2);
      }
      return;
    }
    // Corners of shapes reach further than half the line's width.
    const double reach = lineWidthOf(mark, scene_.size) * scene_.view.zoom * 0.75 + 2;
    WbPoint last;
    trace(mark, scene_.size, [&](WbPoint pixel, bool begins) {
      // trace() gives pixels of the whole board. Divided by the size they are fractions again,
      // which the view places on the screen.
      const WbPoint to = onScreen({pixel.x / scene_.size.width, pixel.y / scene_.size.height});
      if (!begins) addLine(last, to, reach);
      last = to;
    });
  }

  Region region() const {
    std::vector<cairo_rectangle_int_t> runs;
    for (int row = 0; row < rows_; ++row) {
      for (int column = 0; column < columns_; ++column) {
        if (!taken_[indexOf(column, row)]) continue;
        // Neighbours in a row become one rectangle: tiles 2 to 4 of row 1 give x 32, y 16, width
        // 48 and height 16.
        const int from = column;
        while (column < columns_ && taken_[indexOf(column, row)]) ++column;
        runs.push_back({from * kTile, row * kTile, (column - from) * kTile, kTile});
      }
    }
    return {cairo_region_create_rectangles(runs.data(), static_cast<int>(runs.size())), cairo_region_destroy};
  }

 private:
  std::size_t indexOf(int column, int row) const { return static_cast<std::size_t>(row * columns_ + column); }
  WbPoint onScreen(WbPoint board) const { return scene_.view.toScreen(board, scene_.size); }

  void addLine(WbPoint from, WbPoint to, double reach) {
    const WbPoint way{to.x - from.x, to.y - from.y};
    // Cut into pieces, a slanting line takes the tiles along it instead of its whole rectangle.
    // 160 pixels give 10 pieces; a dot still gets one. Beyond 200 pieces they grow longer and only
    // take more tiles than needed.
    const int steps = std::clamp(static_cast<int>(std::hypot(way.x, way.y) / kTile), 1, 200);
    const auto at = [&](int step) { return WbPoint{from.x + way.x * step / steps, from.y + way.y * step / steps}; };
    for (int step = 0; step < steps; ++step) take(at(step), at(step + 1), reach);
  }

  void take(WbPoint a, WbPoint b, double reach) {
    const auto tile = [](double pixel, int count) {
      // Limited before the conversion, as a far-off pixel might not fit into an int. -1 and
      // `count` stand for outside: a mark left of the canvas gets right = -1 and left = 0, so the
      // loops below take nothing.
      return static_cast<int>(std::clamp(std::floor(pixel / kTile), -1., double(count)));
    };
    const int left = std::max(0, tile(std::min(a.x, b.x) - reach, columns_));
    const int right = std::min(columns_ - 1, tile(std::max(a.x, b.x) + reach, columns_));
    const int top = std::max(0, tile(std::min(a.y, b.y) - reach, rows_));
    const int bottom = std::min(rows_ - 1, tile(std::max(a.y, b.y) + reach, rows_));
    for (int row = top; row <= bottom; ++row) {
      for (int column = left; column <= right; ++column) taken_[indexOf(column, row)] = true;
    }
  }

  const WbPicture::Scene& scene_;
  const int columns_, rows_;
  std::vector<bool> taken_;
};

/// Finding out where a text is takes as long as painting it.
bool areTextsFew(const std::vector<WbMark>& marks, ui::Size size) {
  std::vector<WbMark> texts;
  std::ranges::copy_if(marks, std::back_inserter(texts), [](const WbMark& mark) { return mark->as<WbText>(); });
  return isPaintableIn(kLong, texts, size);
}

// The marks whose rectangles touch the region, in their old order, so that they overlap as before
// when painted again. Some may have no ink there, which costs time but changes nothing.
std::vector<WbMark> among(const std::vector<WbMark>& marks, const cairo_region_t* region,
                          const WbPicture::Scene& scene) {
  std::vector<WbMark> found;
  std::ranges::copy_if(marks, std::back_inserter(found), [&](const WbMark& mark) {
    const auto bounds = boundsOf(*mark, scene.size);
    if (!bounds) return false;
    const auto pixel = [](double at) { return static_cast<int>(std::clamp(at, -1e6, 1e6)); };
    const WbPoint from = scene.view.toScreen({bounds->left, bounds->top}, scene.size);
    const WbPoint to = scene.view.toScreen({bounds->right, bounds->bottom}, scene.size);
    // Two more pixels on each side make up for rounding and soft edges: 10 to 30 becomes 8 to 32.
    const cairo_rectangle_int_t box{pixel(from.x) - 2, pixel(from.y) - 2, pixel(to.x) - pixel(from.x) + 4,
                                    pixel(to.y) - pixel(from.y) + 4};
    return cairo_region_contains_rectangle(region, &box) != CAIRO_REGION_OVERLAP_OUT;
  });
  return found;
}

}  // namespace

WbPicture::Sheet WbPicture::painted(Scene scene) {
  const std::shared_ptr<cairo_surface_t> surface(
      cairo_image_surface_create(CAIRO_FORMAT_RGB24, scene.size.width * scene.scale, scene.size.height * scene.scale),
      cairo_surface_destroy);
  // The surface has `scale` times as many pixels each way, while all drawing goes on in the
  // canvas's own units.
  cairo_surface_set_device_scale(surface.get(), scene.scale, scene.scale);
  cairo_t* cr = cairo_create(surface.get());
  paintPaper(cr);
  // Limits the time by leaving out marks if there are too many.
  paintMarks(cr, paintableIn(kLongestPainting, scene.marks, scene.size), scene.size, scene.view);
  cairo_destroy(cr);
  return {std::move(scene), surface};
}

void WbPicture::take(Sheet sheet) {
  sheet_ = std::move(sheet);
  everythingChanged();
}

void WbPicture::show(Scene scene) {
  wanted_ = std::move(scene);
  // The same frame means that the sheet fits the screen as it is, so only its marks can differ.
  const bool isFramed = sheet_.surface && sheet_.scene.isFramedAs(wanted_);
  if (!isFramed && isPaintableIn(kQuick, wanted_.marks, wanted_.size)) return take(painted(wanted_));
  // Also done with another frame: new marks then show in the stretched old sheet while the new one
  // is being painted.
  const bool isComplete = sheet_.surface && addWhatIsNew();
  if (isFramed && isComplete) return;
  if (!isFramed) everythingChanged();
  spawn(painting_.run([this] { return paintAnew(); }));
}

/// Paints the difference into the sheet, whatever its view. False if that would take too long.
bool WbPicture::addWhatIsNew() {
  Scene& scene = sheet_.scene;
  std::vector<WbMark> kept, gone;
  auto next = wanted_.marks.begin();  // new marks always come last
  for (const WbMark& mark : scene.marks) {
    // Both lists have the same order, so one pass is enough. With A, B, C on the sheet and A, C, D
    // wanted, B is gone, A and C are kept, and D remains as added.
    const bool isKept = next != wanted_.marks.end() && *next == mark;
    (isKept ? kept : gone).push_back(mark);
    if (isKept) ++next;
  }
  const std::vector<WbMark> added(next, wanted_.marks.end());
  if (gone.empty() && added.empty()) return true;
  // Checked before anything is painted, so that false here leaves the sheet untouched.
  if (!isPaintableIn(kLong, added, scene.size)) return false;
  // Nothing old remains, so what is wanted is just the added marks, already found to be quick.
  // Painting them on a new sheet spares the search for what to erase.
  if (kept.empty() && !gone.empty()) {
    take(painted(wanted_));
    return true;
  }

  // What takes too long to erase stays until all is painted anew; what was added is seen at once all the same.
  Tiles tiles(scene);
  // Erasing needs the place of every kept mark, hence the limit for texts, too.
  bool erases = gone.empty() || (isPaintableIn(kLong, gone, scene.size) && areTextsFew(kept, scene.size));
  if (erases && !gone.empty()) {
    for (const WbMark& mark : gone) tiles.add(*mark);
    const Region empty = tiles.region();
    const std::vector<WbMark> below = among(kept, empty.get(), scene);
    erases = isPaintableIn(kLong, below, scene.size);
    // Before the added marks are painted, as they belong on top and the paper would cover them.
    if (erases) repaint(empty.get(), below);
  }
  for (const WbMark& mark : added) tiles.add(*mark);
  // The copy would still show the sheet without these changes.
  sheet_.copy.reset();
  cairo_t* cr = cairo_create(sheet_.surface.get());
  paintMarks(cr, added, scene.size, scene.view);
  cairo_destroy(cr);
  if (erases) {
    scene.marks = wanted_.marks;
  } else {
    // Marks not yet erased stay listed because they are still visible; the next comparison finds
    // them gone again.
    scene.marks.insert(scene.marks.end(), added.begin(), added.end());
  }
  // The tiles are in the sheet's view and match the screen only if both are framed alike.
  if (scene.isFramedAs(wanted_)) {
    changed_(tiles.region().get());
  } else {
    everythingChanged();
  }
  return erases;
}

void WbPicture::repaint(const cairo_region_t* region, const std::vector<WbMark>& marks) {
  cairo_t* cr = cairo_create(sheet_.surface.get());
  for (int i = 0; i < cairo_region_num_rectangles(region); ++i) {
    cairo_rectangle_int_t run;
    cairo_region_get_rectangle(region, i, &run);
    cairo_rectangle(cr, run.x, run.y, run.width, run.height);
  }
  // All rectangles form one clip, so paper and marks change nothing outside the region, even where
  // a mark reaches beyond it.
  cairo_clip(cr);
  paintPaper(cr);
  paintMarks(cr, marks, sheet_.scene.size, sheet_.scene.view);
  cairo_destroy(cr);
}

Task<void> WbPicture::paintAnew() {
  // More than a question: if the frame fits, it also paints the difference into the sheet.
  const auto isCurrent = [this] { return sheet_.surface && sheet_.scene.isFramedAs(wanted_) && addWhatIsNew(); };
  if (isCurrent()) co_return;
  // Works on its own copy of the scene, since show() may replace `wanted_` meanwhile.
  Sheet sheet = co_await inBackground([scene = wanted_] { return painted(scene); });
  // The old sheet may have caught up during the wait; then the new one isn't needed. Otherwise it
  // is taken, even if the marks have changed since, and the difference is added to it.
  if (isCurrent()) co_return;
  take(std::move(sheet));
  addWhatIsNew();
}

void WbPicture::everythingChanged() const {
  const cairo_rectangle_int_t all{0, 0, wanted_.size.width, wanted_.size.height};
  changed_(Region(cairo_region_create_rectangle(&all), cairo_region_destroy).get());
}

/// Getting a large picture to where the screen is painted takes long. While the picture moves, it is copied there only
/// once.
cairo_surface_t* WbPicture::copyFor(cairo_t* cr) {
  // Made again only after the sheet was changed or replaced.
  if (!sheet_.copy) {
    const ui::Size size = sheet_.scene.size;
    sheet_.copy.reset(cairo_surface_create_similar(cairo_get_target(cr), CAIRO_CONTENT_COLOR, size.width, size.height),
                      cairo_surface_destroy);
    cairo_t* to = cairo_create(sheet_.copy.get());
    cairo_set_source_surface(to, sheet_.surface.get(), 0, 0);
    cairo_paint(to);
    cairo_destroy(to);
  }
  return sheet_.copy.get();
}

void WbPicture::paint(cairo_t* cr) {
  cairo_save(cr);
  // Shows wherever the moved sheet doesn't reach.
  paintPaper(cr);
  if (sheet_.surface) {
    const Scene& scene = sheet_.scene;
    const WbPoint corner = wanted_.view.toScreen(scene.view.origin, wanted_.size);
    // With equal widths, a sheet painted at zoom 1 and wanted at zoom 2 is drawn twice as large,
    // from the point where its own corner now lies.
    const double stretch = wanted_.view.zoom * wanted_.size.width / (scene.view.zoom * scene.size.width);
    cairo_translate(cr, corner.x, corner.y);
    cairo_scale(cr, stretch, stretch);
    const bool isFramed = scene.isFramedAs(wanted_);
    cairo_set_source_surface(cr, isFramed ? sheet_.surface.get() : copyFor(cr), 0, 0);
    // The filter belongs to the source just set, so it can't be chosen earlier. An unstretched
    // sheet needs no smoothing.
    cairo_pattern_set_filter(cairo_get_source(cr), isFramed ? CAIRO_FILTER_FAST : CAIRO_FILTER_BILINEAR);
    cairo_paint(cr);
  }
  cairo_restore(cr);
}

}  // namespace app
