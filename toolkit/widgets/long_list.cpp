#include "toolkit/widgets/long_list.h"

#include <algorithm>
#include <unordered_map>

namespace ui {

namespace {

constexpr int kBuildAhead = 100, kKeepAround = 800;  // pixels above and below the visible part
constexpr int kFirstView = 600;                      // height of the visible part until it is known
constexpr auto kAtRest = 150ms;                      // after the last step of a wheel, a finger or a scrollbar
constexpr char kSettles[] = "list-settles", kSelf[] = "long-list";

bool hasTextField(GtkWidget* widget) {
  const bool isText = GTK_IS_TEXT_VIEW(widget) && gtk_text_view_get_editable(GTK_TEXT_VIEW(widget));
  if (GTK_IS_ENTRY(widget) || isText) return true;
  if (!GTK_IS_CONTAINER(widget)) return false;
  bool found = false;
  auto visit = +[](GtkWidget* child, gpointer any) { *static_cast<bool*>(any) |= hasTextField(child); };
  gtk_container_forall(GTK_CONTAINER(widget), visit, &found);
  return found;
}

}  // namespace

LongList::LongList(Opens opens)
    : Custom(listType()), opens_(opens), hold_{opens == Opens::atEnd ? Hold::end : Hold::start} {
  setRows(root(), this);
  g_object_set_data(root().as<GObject>(), kSelf, this);
  onEvent(root(), "key-press-event", [this](GdkEvent* event) { return handleKey(event->key); });
  on(root(), "destroy", [this] {
    rows_.clear();
    sumUp();
    follow(nullptr);
    scrolling_.stop();
    after_.stop();
  });
}

GtkWidget* listAround(GtkWidget* inside) { return gtk_widget_get_ancestor(inside, listType()); }

// The rows and their heights.

void LongList::show(const std::vector<Id>& ids, const std::function<bool(int before, int now)>& same,
                    std::function<El(int)> build) {
  build_ = std::move(build);
  GtkWidget* focus = focusOf(root());
  const int focused = focus ? indexOf(focus) : -1;
  std::vector<Row> before = std::exchange(rows_, {});
  std::vector<int> fate(before.size(), -1);  // where each row is now; -1: gone
  std::unordered_map<Id, int> places;        // looked up only where the order has changed
  std::size_t next = 0;
  rows_.reserve(ids.size());
  for (const Id id : ids) {
    const int now = count();
    rows_.push_back({.id = id});
    if (next == before.size() || before[next].id != id) {
      if (places.empty()) {
        for (std::size_t i = 0; i < before.size(); ++i) places.emplace(before[i].id, int(i));
      }
      const auto found = places.find(id);
      if (found == places.end()) continue;
      next = std::size_t(found->second);
    }
    Row& old = before[next];
    rows_.back().height = old.height;
    if (same(int(next), now)) rows_.back().widget = std::exchange(old.widget, nullptr);
    fate[next++] = now;
  }

  // A removed row hands over to the next row that stays, or else to the last one before it.
  const auto heirOf = [&](int row) {
    int heir = row;
    while (heir < int(fate.size()) && fate[std::size_t(heir)] < 0) ++heir;
    if (heir == int(fate.size())) heir = row;
    while (heir >= 0 && fate[std::size_t(heir)] < 0) --heir;
    return heir;
  };
  if (hold_.what == Hold::item || hold_.what == Hold::aim) {
    const int heir = heirOf(hold_.index);
    if (heir < 0) {
      hold_ = {opens_ == Opens::atEnd ? Hold::end : Hold::start};
    } else {
      if (hold_.what == Hold::item) hold_.gap += tops_[std::size_t(heir)] - tops_[std::size_t(hold_.index)];
      hold_.index = fate[std::size_t(heir)];
    }
  }
  const int heir = focused >= 0 && before[std::size_t(focused)].widget ? heirOf(focused) : -1;
  for (const Row& gone : before) {
    if (gone.widget) removeRow(gone.widget);
  }
  sumUp();
  if (heir >= 0) takeKeyboard(fate[std::size_t(heir)]);
  if (area_.width > 0) {
    start_ = startFor(view());
    buildAround(view());
    dropFarFrom(view());  // if many rows come between two pictures, most need never be measured
  } else {
    buildAround({hold_.what == Hold::end ? tops_.back() - kFirstView : 0, kFirstView});
  }
  gtk_widget_queue_resize_no_redraw(root());
}

void LongList::sumUp() {
  tops_.assign(1, 0);
  tops_.reserve(rows_.size() + 1);
  for (const Row& row : rows_) tops_.push_back(tops_.back() + (row.height < 0 ? typical_ : row.height));
}

/// Assumes that rows that were never measured have the average height of the others.
void LongList::learn() {
  int known = 0, heights = 0;
  for (const Row& row : rows_) known += row.height >= 0, heights += std::max(0, row.height);
  if (known == 0 || known < 2 * learnt_) return;
  learnt_ = known;
  typical_ = heights / known;
  sumUp();
  start_ = startFor(view());
}

/// The row at `y`, or the nearest one.
int LongList::at(int y) const {
  const auto after = std::ranges::upper_bound(tops_, y - start_);
  return std::clamp(int(after - tops_.begin()) - 1, 0, std::max(0, count() - 1));
}

El LongList::built(int index) {
  Row& row = rows_[std::size_t(index)];
  if (row.widget) return row.widget;
  row.widget = listRow(build_(index));
  gtk_widget_show_all(row.widget);
  children.push_back(row.widget);  // not with add(): screen readers would be told at every step
  gtk_widget_set_parent(row.widget, root());
  return row.widget;
}

bool LongList::measure() {
  bool changed = false;
  for (Row& row : rows_) {
    if (!row.widget) continue;
    int least = 0, height = 0;
    gtk_widget_get_preferred_width(row.widget, &least, nullptr);
    gtk_widget_get_preferred_height_for_width(row.widget, area_.width, nullptr, &height);
    widest_ = std::max(widest_, least);
    changed |= std::exchange(row.height, height) != height;
  }
  if (changed) sumUp();
  return changed;
}

int LongList::heightFor(int width) const {
  int height = tops_.back();
  constexpr int kAnyWidth = 10'000;  // GTK only wants to know whether the height depends on it
  if (width <= 0 || width >= kAnyWidth) return height;
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    if (!rows_[i].widget) continue;
    int now = 0;
    gtk_widget_get_preferred_height_for_width(rows_[i].widget, width, nullptr, &now);
    height += now - (tops_[i + 1] - tops_[i]);
  }
  return height;
}

// The visible part.

void LongList::layout(const GtkAllocation& area) {
  area_ = area;
  GtkWidget* viewport = gtk_widget_get_ancestor(root(), GTK_TYPE_VIEWPORT);
  follow(viewport ? gtk_scrollable_get_vadjustment(GTK_SCROLLABLE(viewport)) : nullptr);
  const int widest = widest_;
  measure();
  told_ = {widest, tops_.back()};
  place();
}

void LongList::follow(GtkAdjustment* scroller) {
  if (scroller == scroller_) return;
  following_ = {};
  scroller_ = scroller;
  if (!scroller) return;
  value_ = gtk_adjustment_get_value(scroller);
  g_object_ref(scroller);
  auto moved = +[](GtkAdjustment*, LongList* self) { self->scrolled(); };
  // The content or the window has another size. GTK may have moved the view for that, which the user hasn't asked for.
  auto resized = +[](GtkAdjustment* adjustment, LongList* self) {
    self->value_ = gtk_adjustment_get_value(adjustment);
    if (gtk_widget_get_mapped(self->root()) && self->view() != self->placed_) gtk_widget_queue_allocate(self->root());
  };
  const gulong first = g_signal_connect(scroller, "value-changed", G_CALLBACK(moved), this);
  const gulong second = g_signal_connect(scroller, "changed", G_CALLBACK(resized), this);
  following_ = app::Subscription([=] {
    g_signal_handler_disconnect(scroller, first);
    g_signal_handler_disconnect(scroller, second);
    g_object_unref(scroller);
  });
}

/// Builds the rows that come near. They are measured and placed before the next picture: only then has GTK given them
/// their style, and rows that are measured earlier are measured twice.
void LongList::scrolled() {
  const double value = gtk_adjustment_get_value(scroller_);
  if (value == value_) return;
  value_ = value;
  // `settles`: another list on the same page has only made up for its new height, so what is visible stays.
  const bool settles = g_object_get_data(G_OBJECT(scroller_), kSettles) != nullptr;
  if (!settles) scrolling_.start(kAtRest, [this] { gtk_widget_queue_allocate(root()); });
  if (!settles || !isSeen(view())) hold(view());
  buildAround(view());
  if (!after_.running()) after_.start(0ms, [this] { afterPlacing(); });
}

void LongList::buildAround(const View& view) {
  if (rows_.empty()) return;
  const int last = at(view.bottom() + kBuildAhead);
  for (int row = at(view.top - kBuildAhead); row <= last; ++row) built(row);
}

LongList::View LongList::view() const {
  if (!scroller_) return {0, std::max(area_.height, tops_.back())};
  return {int(value_) - offset(), int(gtk_adjustment_get_page_size(scroller_))};
}

/// Where the list begins in the scrolled content. Allocations count from the next window above.
int LongList::offset() const {
  int y = area_.y;
  for (GtkWidget* above = gtk_widget_get_parent(root()); above && !GTK_IS_VIEWPORT(above);
       above = gtk_widget_get_parent(above)) {
    GtkAllocation place;
    gtk_widget_get_allocation(above, &place);
    if (gtk_widget_get_has_window(above)) y += place.y;
  }
  return y;
}

bool LongList::isSeen(const View& view) const { return start_ + tops_.back() > view.top && start_ < view.bottom(); }

void LongList::hold(const View& view) {
  hold_ = {Hold::start};
  if (!isSeen(view) || (opens_ == Opens::atStart && view.top <= 0)) return;
  if (opens_ == Opens::atEnd && view.bottom() >= start_ + tops_.back()) {
    hold_ = {Hold::end};
    return;
  }
  // Holds the first row that begins in view and is built. After a jump that is the one it led to: the others don't have
  // their true heights yet.
  const auto top = [&](int row) { return start_ + tops_[std::size_t(row)] - view.top; };
  const int first = at(view.top), last = at(view.bottom() - 1);
  int row = first;
  while (row <= last && (top(row) < 0 || !rows_[std::size_t(row)].widget)) ++row;
  if (row > last) row = first;
  hold_ = {Hold::item, row, top(row)};
}

/// Where the first row begins if what is held stays in its place, with no gap before it or after the last.
int LongList::startFor(const View& view) const {
  if (!scroller_) return 0;
  const int below = int(gtk_adjustment_get_upper(scroller_)) - offset() - area_.height;
  const int end = view.bottom() - below - tops_.back();
  int start = 0;
  if (hold_.what == Hold::end) start = end;
  if (hold_.what == Hold::item) start = view.top + hold_.gap - tops_[std::size_t(hold_.index)];
  if (hold_.what == Hold::aim) {
    const int top = tops_[std::size_t(hold_.index)], room = view.height - tops_[std::size_t(hold_.index) + 1] + top;
    start = view.top - top + std::max(0, room * hold_.gap / 100);
  }
  return std::clamp(start, std::min(0, end), std::max(0, view.top));
}

/// Rows get their true heights only when they are built, also above the visible part. While the user scrolls, the rows
/// are shifted to make up for the difference, and the scrollbar follows only when scrolling rests: GTK's scrolling goes
/// on from where it was and would undo any other change.
void LongList::place() {
  View seen = view();
  do {
    start_ = startFor(seen);
    buildAround(seen);
  } while (measure());
  if (start_ != 0 && told_ == Size{widest_, tops_.back()} && !scrolling_.running()) {
    const double most = gtk_adjustment_get_upper(scroller_) - gtk_adjustment_get_page_size(scroller_);
    value_ = std::clamp(value_ - start_, 0.0, std::max(0.0, most));
    g_object_set_data(G_OBJECT(scroller_), kSettles, this);
    gtk_adjustment_set_value(scroller_, value_);
    g_object_set_data(G_OBJECT(scroller_), kSettles, nullptr);
    seen = view();
    start_ = startFor(seen);
  }
  if (hold_.what == Hold::aim && start_ == 0) hold(seen);
  placed_ = seen;
  dropFarFrom(seen);
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    if (!rows_[i].widget) continue;
    GtkAllocation place{area_.x, area_.y + start_ + tops_[i], area_.width, rows_[i].height};
    gtk_widget_size_allocate(rows_[i].widget, &place);
  }
  if (!after_.running()) after_.start(0ms, [this] { afterPlacing(); });
}

void LongList::dropFarFrom(const View& view) {
  GtkWidget* focus = focusOf(root());
  for (std::size_t i = 0; i < rows_.size(); ++i) {
    Row& row = rows_[i];
    const int top = start_ + tops_[i];
    const bool near = top + row.height > view.top - kKeepAround && top < view.bottom() + kKeepAround;
    if (!row.widget || near || std::ranges::find(readOut_, row.id) != readOut_.end()) continue;
    if (hasTextField(row.widget)) continue;
    if (focus && (focus == row.widget || gtk_widget_is_ancestor(focus, row.widget))) continue;
    gtk_widget_destroy(std::exchange(row.widget, nullptr));
  }
}

/// What has to wait for the end of a layout: GTK would miss new sizes, and listeners may change the list.
void LongList::afterPlacing() {
  if (!scrolling_.running()) learn();
  const View seen = view();
  if (told_ != Size{widest_, tops_.back()}) {
    gtk_widget_queue_resize_no_redraw(root());
  } else if (start_ != startFor(seen)) {
    gtk_widget_queue_allocate(root());
  }
  InSight now{.count = count()};
  if (gtk_widget_get_mapped(root()) && isSeen(seen)) {
    now.first = at(seen.top);
    now.last = at(seen.bottom() - 1);
    now.atEnd = start_ + tops_.back() <= seen.bottom();
  }
  const auto notifier = inSight_;  // a listener may destroy the list
  notifier->set(now);
}

// Going somewhere.

void LongList::go(Hold aim) {
  hold_ = aim;
  if (!scroller_) return;  // not on screen yet, or nothing to scroll
  // Scrolling that still goes on after a wheel or a finger would lead away again.
  GtkWidget* window = gtk_widget_get_ancestor(root(), GTK_TYPE_SCROLLED_WINDOW);
  if (window && gtk_scrolled_window_get_kinetic_scrolling(GTK_SCROLLED_WINDOW(window))) {
    gtk_scrolled_window_set_kinetic_scrolling(GTK_SCROLLED_WINDOW(window), FALSE);
    gtk_scrolled_window_set_kinetic_scrolling(GTK_SCROLLED_WINDOW(window), TRUE);
  }
  gtk_adjustment_set_value(scroller_, value_ - startFor(view()));
  scrolling_.stop();
  hold_ = aim;
  start_ = startFor(view());
  buildAround(view());
  gtk_widget_queue_allocate(root());
}

void LongList::scrollToEnd() { go({Hold::end}); }

void LongList::holdRowAround(GtkWidget* inside) {
  GtkWidget* around = listAround(inside);
  auto* list = around ? static_cast<LongList*>(g_object_get_data(G_OBJECT(around), kSelf)) : nullptr;
  const int row = list ? list->indexOf(inside) : -1;
  if (row >= 0) list->hold_ = {Hold::item, row, list->start_ + list->tops_[std::size_t(row)] - list->view().top};
}

void LongList::bringIntoView(int index) {
  const View seen = view();
  const auto row = std::size_t(index);
  const int top = start_ + tops_[row], bottom = start_ + tops_[row + 1];
  const bool known = scroller_ && rows_[row].height >= 0;
  if (known && top >= seen.top && bottom <= seen.bottom()) return;
  go({Hold::aim, index, top < seen.top ? 0 : 100});
}

}  // namespace ui
