/*
 * Breaks the visible children into lines by their natural widths. Measuring and placing both go
 * through lines(), so the height asked for matches the lines that are then laid out at that width.
 */
#include "toolkit/widgets/flow.h"

#include <algorithm>

namespace ui {

namespace {

class Flow : public Custom {
 public:
  Flow(int gap, GtkAlign align) : gap_(gap), align_(align) {}

  Size minimum() const override {
    int widest = 0;
    for (GtkWidget* child : shown()) {
      int least = 0;
      gtk_widget_get_preferred_width(child, &least, nullptr);
      widest = std::max(widest, least);
    }
    return {widest, heightFor(widest)};
  }
  Size natural() const override {
    // Starting one gap below zero makes up for the gap added after the last child. Without
    // children that leaves a negative width, hence the max below.
    int width = -gap_;
    for (GtkWidget* child : shown()) width += wanted(child, G_MAXINT).width + gap_;
    return {std::max(0, width), heightFor(width)};
  }
  int heightFor(int width) const override {
    int height = -gap_;
    for (const Line& line : lines(width)) height += line.height + gap_;
    return std::max(0, height);
  }
  void layout(const GtkAllocation& area) override {
    int y = area.y;
    for (const Line& line : lines(area.width)) {
      int x = align_ == kCenter ? (area.width - line.width) / 2 : align_ == kEnd ? area.width - line.width : 0;
      for (GtkWidget* child : line.children) {
        const Size size = wanted(child, area.width);
        // Each child is as high as its line, and x is mirrored for right-to-left languages.
        GtkAllocation place{area.x + (rtl() ? area.width - x - size.width : x), y, size.width, line.height};
        gtk_widget_size_allocate(child, &place);
        x += size.width + gap_;
      }
      y += line.height + gap_;
    }
  }

 private:
  struct Line {
    std::vector<GtkWidget*> children;
    int width = 0, height = 0;
  };

  std::vector<GtkWidget*> shown() const {
    std::vector<GtkWidget*> result;
    std::ranges::copy_if(children, std::back_inserter(result), gtk_widget_get_visible);
    return result;
  }
  static Size wanted(GtkWidget* child, int room) {
    // A child wider than the room is narrowed to it, and its height is then measured at that
    // width.
    int width = 0, height = 0;
    gtk_widget_get_preferred_width(child, nullptr, &width);
    width = std::min(width, room);
    gtk_widget_get_preferred_height_for_width(child, width, nullptr, &height);
    return {width, height};
  }
  std::vector<Line> lines(int width) const {
    std::vector<Line> result;
    for (GtkWidget* child : shown()) {
      const Size size = wanted(child, width);
      // With a width of 200 and a gap of 10, children of 90 and 100 just fill a line, and the next
      // one starts another. A new line begins at minus one gap, so its first child adds only its
      // own width.
      if (result.empty() || result.back().width + gap_ + size.width > width) {
        result.push_back({{}, -gap_, 0});
      }
      Line& line = result.back();
      line.children.push_back(child);
      line.width += gap_ + size.width;
      line.height = std::max(line.height, size.height);
    }
    return result;
  }

  int gap_;
  GtkAlign align_;
};

}  // namespace

El flow(int gap, const std::vector<El>& children, GtkAlign align) { return make<Flow>(gap, align).add(children); }

}  // namespace ui
