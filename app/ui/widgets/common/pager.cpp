/*
 * Shows which rows are in view and reports the page and size that the user asks for. The buttons
 * and the dropdown only call onChange; the pager's own display changes when its owner answers with
 * show(). Until then, go() counts from the page shown last.
 */
#include "ui/widgets/common/pager.h"

#include "l10n/texts.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/app_dropdown.h"

using namespace ui;

namespace app {

Pager::Pager(std::function<void(int, int)> onChange)
    : onChange_(std::move(onChange)),
      range_(text("", "secondary")),
      previous_(iconButton(
          "chevron_left", texts.report_previous, "", [this] { go(-1); }, 20)),
      next_(iconButton(
          "chevron_right", texts.report_next, "", [this] { go(1); }, 20)),
      loading_(spinner(16).css("late")) {
  using Sizes = AppDropdown<int>;
  // Another size leads back to page 0, because the old page number would stand for other rows.
  const El sizes = make<Sizes>(
      texts.report_rowsPerPage, Sizes::Options{{10, "10"}, {20, "20"}, {50, "50"}}, shown_.size,
      [this](int size) { onChange_(0, size); }, Sizes::Caption::none);
  const El left = row(8, {text(texts.report_rowsPerPage, "secondary"), sizes.css("compact").size(72, -1)});
  setRoot(flow(16, {left, row(4, {range_, previous_.id("previous-page"), next_.id("next-page"),
                                  column(0, {loading_}).size(16, -1).align(kStart, kCenter)})}));
}

void Pager::show(const PageOf& shown) {
  shown_ = shown;
  // Page 2 of size 20 with 45 rows gives first 40 and last 45, shown as 41 to 45. With no rows
  // both are 0, and the min() below keeps the text from starting at 1.
  const std::int64_t first = std::int64_t(shown.page) * shown.size;
  const std::int64_t last = std::min(first + shown.size, shown.total);
  // It has room for the longest numbers at once: the buttons beside it must not move away under the mouse.
  range_.size(-1, -1).text(texts.report_showingRange(shown.total, shown.total, shown.total));
  range_.size(measure(range_, 1000).width, -1)
      .text(texts.report_showingRange(std::min(first + 1, last), last, shown.total));
  previous_.enabled(shown.page > 0);
  next_.enabled(last < shown.total);
  loading_.visible(shown.loading);
}

// There is no check of the range here: show() disables the button that would lead past either end.
void Pager::go(int pages) { onChange_(shown_.page + pages, shown_.size); }

}  // namespace app
