/*
 * Draws the row of page dots from the gallery's shared page state. The watcher keeps the number of
 * pages and starts the slide to the new page; minimum() and draw() then work from the same total
 * width, so both must change together.
 */
#include "ui/widgets/room/stage/page_dots.h"

#include <algorithm>
#include <cmath>

using namespace ui;

namespace app {

constexpr int kDot = 7, kLongDot = 18, kStep = kDot + 6, kMostWidth = 170;

PageDots::PageDots() {
  root().align(kCenter, kCenter).id("page-dots");
  watch(root(), galleryPageProvider(), [this](const GalleryPage& now) {
    root().visible(now.pages > 1);
    if (std::exchange(pages_, now.pages) != now.pages) gtk_widget_queue_resize(root());
    page_.moveTo(now.page, std::chrono::milliseconds(200));
  });
}

Size PageDots::minimum() const { return {std::min(kMostWidth, pages_ * kStep + kLongDot - kDot), kDot}; }

/// More dots than there is room for move along, so that the long one stays in sight.
void PageDots::draw(cairo_t* cr, Size size) {
  if (rtl()) cairo_translate(cr, size.width, 0), cairo_scale(cr, -1, 1);
  const double all = pages_ * kStep + kLongDot - kDot, page = page_.value();
  // How far the strip is pushed aside once it is wider than its room. 13 pages need 13 * 13 + 11 =
  // 180 pixels but get 170, so on the last page 10 are hidden at the start.
  const double hidden = std::clamp(kStep * page + kLongDot / 2. - size.width / 2., 0., std::max(0., all - size.width));
  cairo_rectangle(cr, 0, 0, size.width, size.height);
  cairo_clip(cr);
  double x = (kStep - kDot) / 2. - hidden;
  for (int i = 0; i < pages_; ++i) {
    // Between two pages both dots share the extra length: at 1.25 dot 1 is 15.25 wide and dot 2 is
    // 9.75, so the total stays the same while they change.
    const double nearness = std::max(0., 1 - std::abs(i - page)), width = kDot + nearness * (kLongDot - kDot);
    roundedPath(cr, x, 0, width, kDot, kDot / 2.);
    cairo_set_source_rgba(cr, 1, 1, 1, .38 + .62 * nearness);
    cairo_fill(cr);
    x += width + kStep - kDot;
  }
}

}  // namespace app
