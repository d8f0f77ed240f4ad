#include "ui/widgets/common/bottom_sheet.h"

#include <algorithm>

#include "toolkit/widgets/dismissal.h"

using namespace ui;

namespace app {

namespace {

constexpr int kMaxWidth = 640;
constexpr const char* kSheet = "sheet";

class BottomSheet : public Component {
 public:
  BottomSheet(El card, El handle) : lowered_(card, 1, true) {
    setRoot(card.css("sheet"));
    g_object_set_data(card.as<GObject>(), kSheet, this);
    on(card, "map", [this] { lowered_.moveTo(0, isSheet() ? 220ms : 0ms); });
    GtkGesture* drag = gtk_gesture_drag_new(handle);
    g_object_set_data_full(card.as<GObject>(), "drag", drag, g_object_unref);
    auto update = +[](GtkGestureDrag*, double, double y, BottomSheet* self) { self->drag(y); };
    auto end = +[](GtkGestureDrag*, double, double y, BottomSheet* self) { self->drop(y); };
    g_signal_connect(drag, "drag-update", G_CALLBACK(update), this);
    g_signal_connect(drag, "drag-end", G_CALLBACK(end), this);
  }
  Rect place(Size window, double highest) {
    const int width = std::min(kMaxWidth, window.width);
    height_ = std::min(measure(root(), width).height, int(window.height * highest));
    hidden_ = int(lowered_.value() * height_);
    return {(window.width - width) / 2, window.height - height_ + hidden_, width, height_};
  }

 private:
  /// A dialog is no sheet while the window is wide.
  bool isSheet() const { return gtk_style_context_has_class(gtk_widget_get_style_context(root()), "sheet"); }
  /// How far the pointer has pulled the card. `y` counts from the card, which moves along.
  double pulled(double y) const { return std::clamp((hidden_ + y) / height_, 0.0, 1.0); }
  void drag(double y) {
    if (isSheet()) lowered_.moveTo(pulled(y), 0ms);
  }
  void drop(double y) {
    if (!isSheet()) return;
    const auto alive = lifetime();
    if (const auto layer = openLayer(); layer && pulled(y) > 0.33) dismissByHand(*layer);
    if (*alive && openLayer()) lowered_.moveTo(0);  // else it fades out where it was let go
  }
  /// The one that it is in; none once that is closing.
  std::optional<Layer> openLayer() const {
    for (const Layer& layer : Layers::of(root()).covering())
      if (layer.content == root()) return layer;
    return std::nullopt;
  }
  Animated lowered_;  // 1: below the window's edge
  int height_ = 1, hidden_ = 0;
};

BottomSheet* sheetOf(El card) { return static_cast<BottomSheet*>(g_object_get_data(card.as<GObject>(), kSheet)); }

}  // namespace

El bottomSheet(El card, El handle) { return make<BottomSheet>(card, handle ? handle : card); }
bool isBottomSheet(El card) { return sheetOf(card) != nullptr; }
Rect placeBottomSheet(Size window, El sheet, double highest) { return sheetOf(sheet)->place(window, highest); }

}  // namespace app
