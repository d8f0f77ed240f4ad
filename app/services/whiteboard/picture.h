// The picture of a whiteboard that a canvas shows. It is kept from one change to the next, so that each costs only
// what is new; whatever takes longer is painted on another thread, while the old picture moves and stretches.
//
//   WbPicture picture_{[this](const cairo_region_t* where) { gtk_widget_queue_draw_region(canvas, where); }};
//   picture_.show({board.marks(), size, gtk_widget_get_scale_factor(canvas), view});
//   picture_.paint(cr);                              in "draw", before strokes on their way and cursors
#pragma once

#include "services/whiteboard/renderer.h"
#include "toolkit/async/catch_up.h"

namespace app {

class WbPicture : public Lifetime {
 public:
  struct Scene {
    std::vector<WbMark> marks;
    ui::Size size;
    int scale = 1;  ///< device pixels for each of the canvas's
    WbViewport view;

    bool isFramedAs(const Scene& other) const {
      return size == other.size && scale == other.scale && view == other.view;
    }
  };

  /// `changed` is told which pixels of the canvas look different now.
  explicit WbPicture(std::function<void(const cairo_region_t*)> changed) : changed_(std::move(changed)) {}

  void show(Scene scene);
  void paint(cairo_t* cr);
  /// Nothing is left to be painted on the other thread.
  bool isUpToDate() const { return !painting_.isRunning(); }

 private:
  struct Sheet {
    Scene scene;
    std::shared_ptr<cairo_surface_t> surface, copy = nullptr;  // the copy lies where the screen is painted
  };
  static Sheet painted(Scene scene);
  void take(Sheet sheet);
  bool addWhatIsNew();
  void repaint(const cairo_region_t* region, const std::vector<WbMark>& marks);
  Task<void> paintAnew();
  void everythingChanged() const;
  cairo_surface_t* copyFor(cairo_t* cr);

  const std::function<void(const cairo_region_t*)> changed_;
  Scene wanted_;
  Sheet sheet_;
  CatchUp painting_;
};

}  // namespace app
