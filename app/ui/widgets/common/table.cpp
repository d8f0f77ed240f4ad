#include "ui/widgets/common/table.h"

#include <algorithm>

using namespace ui;

namespace app {

namespace {

class Line : public Custom {
 public:
  Line(const TableColumns& columns, const std::vector<El>& cells) : columns_(columns) {
    for (const auto& [share, width] : columns_) width ? fixed_ += width : shares_ += share;
    root().css("table-line").add(cells);
  }

 protected:
  Size minimum() const override { return {int(columns_.size()) * kLeast, Custom::minimum().height}; }
  void layout(const GtkAllocation& area) override {
    const int free = std::max(0, area.width - fixed_);
    int x = 0;
    for (std::size_t i = 0; i < std::min(children.size(), columns_.size()); ++i) {
      const auto [share, own] = columns_[i];
      const int room = own ? own : free * share / shares_, width = own ? own : std::max(1, room - kGap);
      GtkAllocation place{area.x + (rtl() ? area.width - x - width : x), area.y, width, area.height};
      gtk_widget_size_allocate(children[i], &place);
      x += room;
    }
  }

 private:
  static constexpr int kGap = 24, kLeast = 60;
  const TableColumns columns_;
  int fixed_ = 0, shares_ = 0;
};

}  // namespace

El tableLine(const TableColumns& columns, const std::vector<El>& cells) { return make<Line>(columns, cells); }

}  // namespace app
