/*
 * Lays out lines of cells so that the columns of equally wide lines stand below each other. Line
 * shares out the width, FoldingLine adds a second form for narrow places, and Head hides the
 * titles there. WideTable makes both from the same columns, gap and threshold, so they line up
 * when wide and change form at the same width. Heights are measured with the same sums that
 * layout() places by, and the two must go on agreeing.
 */
#include "ui/widgets/common/table.h"

#include <algorithm>

#include "l10n/dates.h"

using namespace ui;

namespace app {

namespace {

constexpr int kTightGap = 12;  // between many columns

// Here x counts from the side where reading starts. In a right-to-left line it is mirrored: x 0
// and width 100 in an area 300 wide land at 200.
void put(const Custom& line, const GtkAllocation& area, GtkWidget* cell, int x, int y, int width, int height) {
  GtkAllocation place{area.x + (line.rtl() ? area.width - x - width : x), area.y + y, std::max(1, width), height};
  gtk_widget_size_allocate(cell, &place);
}

int heightOf(GtkWidget* cell, int width) {
  int height = 0;
  gtk_widget_get_preferred_height_for_width(cell, width, &height, nullptr);
  return height;
}
int leastHeightOf(GtkWidget* cell) {  // on as few lines as can be
  int height = 0;
  gtk_widget_get_preferred_height(cell, &height, nullptr);
  return height;
}

class Line : public Custom {
 public:
  Line(const TableColumns& columns, const std::vector<El>& cells, int gap) : columns_(columns), gap_(gap) {
    // A column with a width adds to fixed_ and its share is ignored; the others add to shares_.
    // Shares 2 and 1 beside a width of 140 give shares_ 3 and fixed_ 140.
    for (const auto& [share, width] : columns_) width ? fixed_ += width : shares_ += share;
    root().css("table-line").add(cells);
  }

 protected:
  Size minimum() const override {
    int height = 0;
    for (std::size_t i = 0; i < shown(); ++i) height = std::max(height, leastHeightOf(children[i]));
    return {int(columns_.size()) * kLeast, height};
  }
  int heightFor(int width) const override {
    int height = 0;
    for (std::size_t i = 0; i < shown(); ++i) height = std::max(height, heightOf(children[i], cellWidth(i, width)));
    return height;
  }
  void layout(const GtkAllocation& area) override {
    int x = 0;
    for (std::size_t i = 0; i < shown(); ++i) {
      put(*this, area, children[i], x, 0, cellWidth(i, area.width), area.height);
      x += roomFor(i, area.width);
    }
  }

  const TableColumns columns_;

 private:
  static constexpr int kLeast = 60;
  std::size_t shown() const { return std::min(children.size(), columns_.size()); }
  // At width 440 with fixed_ 140, shares 2 and 1 get 200 and 100. If the width is less than fixed_
  // they get 0, not a negative number.
  int roomFor(std::size_t column, int width) const {
    const auto [share, own] = columns_[column];
    return own ? own : std::max(0, width - fixed_) * share / shares_;
  }
  // The gap is taken out of the cell, not added to its room, and only where the column has no
  // width of its own: room 200 with gap 24 leaves a cell of 176.
  int cellWidth(std::size_t column, int width) const {
    return std::max(1, roomFor(column, width) - (columns_[column].width ? 0 : gap_));
  }
  const int gap_;
  int fixed_ = 0, shares_ = 0;
};

/// Both forms have the same cells. The titles come after them, and are seen in the narrow form only.
class FoldingLine : public Line {
 public:
  FoldingLine(const WideTable& table, const std::vector<El>& cells)
      : Line(table.columns, cells, kTightGap), from_(int(table.from * textFactor())) {
    // Line has added the cells by now, so the title of column i is child columns_.size() + i.
    // titleOf() counts on this, and on one cell and one title for each column.
    for (const char* title : table.titles) root().add(paragraph(title, "caption"));
  }

 protected:
  Size minimum() const override { return {item_, heightFor(item_)}; }
  Size natural() const override { return {from_, heightFor(from_)}; }
  int heightFor(int width) const override { return width < from_ ? fold(width, nullptr) : Line::heightFor(width); }
  void layout(const GtkAllocation& area) override {
    const bool folds = area.width < from_;
    for (std::size_t i = 0; i < columns_.size(); ++i) gtk_widget_set_child_visible(titleOf(i), folds && !isAbove(i));
    folds ? void(fold(area.width, &area)) : Line::layout(area);
  }

 private:
  static constexpr int kRow = 8;
  GtkWidget* titleOf(std::size_t column) const { return children[columns_.size() + column]; }
  std::size_t first() const {
    return std::size_t(std::ranges::find(columns_, 0, &TableColumn::width) - columns_.begin());
  }
  bool isAbove(std::size_t column) const { return columns_[column].width || column == first(); }

  /// Its height. With an area it also places the cells there.
  int fold(int width, const GtkAllocation* area) const {
    // heightFor() calls this without an area and layout() with one, so both use the same sums. In
    // the upper row columns keep a width of their own, and what they leave goes to the first
    // column without one.
    int top = 0, x = 0, free = width;
    for (const TableColumn& column : columns_) free -= column.width;
    const auto roomAbove = [&](std::size_t i) { return std::max(1, columns_[i].width ? columns_[i].width : free); };
    for (std::size_t i = 0; i < columns_.size(); ++i) {
      if (isAbove(i)) top = std::max(top, heightOf(children[i], roomAbove(i)));
    }
    for (std::size_t i = 0; area && i < columns_.size(); ++i) {
      if (!isAbove(i)) continue;
      put(*this, *area, children[i], x, 0, roomAbove(i), top);
      x += roomAbove(i);
    }

    int start = 0;  // below the first column
    for (std::size_t i = 0; i < first(); ++i) start += columns_[i].width;
    // With width 400, start 40 and item_ 140, two values fit in a row and each gets room 180, of
    // which kRow stays free. At least one is placed per row, so inRow can't be 0 as a divisor.
    const int inRow = std::max(1, (width - start) / item_), room = (width - start) / inRow;
    int y = top, place = 0, height = 0;
    for (std::size_t i = 0; i < columns_.size(); ++i) {
      if (isAbove(i)) continue;
      if (place == inRow) y += height, place = height = 0;
      const int at = start + place * room, wide = std::max(1, i + 1 == columns_.size() ? width - at : room - kRow);
      const int title = heightOf(titleOf(i), wide), value = heightOf(children[i], wide);
      if (area) {
        put(*this, *area, titleOf(i), at, y + kRow, wide, title);
        put(*this, *area, children[i], at, y + kRow + title, wide, value);
      }
      height = std::max(height, kRow + title + value);
      ++place;
    }
    return y + height;
  }

  const int from_, item_ = int(140 * textFactor());
};

/// There only if there is room for all columns.
class Head : public Custom {
 public:
  Head(int from, El line) : from_(int(from * textFactor())) { root().css("table-titles").add(line); }

 protected:
  // Asking for nothing lets the page become narrower than the titles; heightFor() then gives 0 and
  // layout() hides the line.
  Size minimum() const override { return {0, 0}; }
  Size natural() const override { return {from_, heightFor(from_)}; }
  int heightFor(int width) const override { return width < from_ ? 0 : heightOf(children[0], width); }
  void layout(const GtkAllocation& area) override {
    gtk_widget_set_child_visible(children[0], area.width >= from_);
    if (area.width >= from_) Custom::layout(area);
  }

 private:
  const int from_;
};

}  // namespace

El tableLine(const TableColumns& columns, const std::vector<El>& cells, int gap) {
  return make<Line>(columns, cells, gap);
}

El timeCell(std::optional<std::chrono::system_clock::time_point> time) {
  if (!time) return text("—");
  return whenCell(formatDate(*time, localPattern("yMMMd")), formatDate(*time, localPattern("jm")));
}

El whenCell(const std::string& day, const std::string& time) {
  return column(2, {paragraph(day), paragraph(time, "caption")}).align(kFill, kCenter);
}

El WideTable::head() const {
  std::vector<El> cells;
  for (const char* title : titles) cells.push_back(paragraph(title, "table-head"));
  return make<Head>(from, make<Line>(columns, cells, kTightGap));
}

El WideTable::line(const std::vector<El>& cells) const { return make<FoldingLine>(*this, cells); }

}  // namespace app
