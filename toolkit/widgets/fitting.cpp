/*
 * Containers that first tell GTK their size, through minimum(), natural() and heightFor(), and
 * then place their children in layout(). Where the arrangement depends on the width, heightFor()
 * and layout() must decide by the same test, or the height asked for wouldn't suit what is placed.
 * Children are placed at absolute positions, so the area's own x and y are always added. The
 * functions at the end create the containers and build on a few GTK helpers.
 */
#include "toolkit/widgets/fitting.h"

#include <algorithm>

#include "toolkit/widgets/component.h"

namespace ui {

namespace {

int heightOf(GtkWidget* widget, int width) {
  int natural = 0;
  gtk_widget_get_preferred_height_for_width(widget, width, nullptr, &natural);
  return natural;
}
int naturalWidth(GtkWidget* widget) {
  int natural = 0;
  gtk_widget_get_preferred_width(widget, nullptr, &natural);
  return natural;
}
void place(GtkWidget* widget, GtkAllocation area) { gtk_widget_size_allocate(widget, &area); }

// Stores a pointer to itself at the root widget, which is how changeLimit() gets from an El back
// to this object. The width is kept unscaled and converted at each use.
class LimitWidth : public Custom {
 public:
  static constexpr const char* kKey = "limit-width";
  LimitWidth(int width, El content) : width_(width) {
    g_object_set_data(root().add(content).as<GObject>(), kKey, this);
  }
  void change(int width) {
    // The exchange stores the new width and yields the old one, so setting the same width again
    // causes no new layout.
    if (std::exchange(width_, width) != width) gtk_widget_queue_resize(root());
  }
  Size natural() const override { return {limit(), heightFor(limit())}; }
  int heightFor(int width) const override { return heightOf(children[0], std::min(width, limit())); }
  void layout(const GtkAllocation& area) override {
    const int width = std::min(area.width, limit());
    // Half of the spare width goes to the left: with an area of 500 at x 10 and a limit of 300,
    // the content starts at 110. Without spare width the offset is 0.
    place(children[0], {area.x + (area.width - width) / 2, area.y, width, area.height});
  }

 private:
  int limit() const { return widthForText(width_); }  // the text's size may change at any time
  int width_;
};

// Unlike LimitWidth, the limit here doesn't grow with the text size, and the content gets no
// centring of its own.
class AtMost : public Custom {
 public:
  AtMost(int width, El content) : width_(width) { root().add(content); }
  Size natural() const override {
    const int width = std::min(naturalWidth(children[0]), width_);
    return {width, heightFor(width)};
  }
  int heightFor(int width) const override { return heightOf(children[0], width); }

 private:
  const int width_;
};

/// Two children on one line if the width is enough for that, else one below the other.
class Pair : public Custom {
 public:
  Pair(int gap, El first, El last) : gap_(gap) { root().add({first, last}); }
  Size minimum() const override {
    // The height has to be that for the narrowest width, where the children may stand one below
    // the other and need more of it.
    const int width = Custom::minimum().width;
    return {width, heightFor(width)};
  }
  Size natural() const override { return {lineWidth(), heightFor(lineWidth())}; }
  int heightFor(int width) const override {
    const int first = heightOf(children[0], width), last = heightOf(children[1], width);
    // With heights of 30 and 20 and a gap of 8, this gives 30 on one line and 58 for two.
    // Subclasses must use the same comparison in layout().
    return width >= lineWidth() ? std::max(first, last) : first + gap_ + last;
  }

 protected:
  // The least width at which both children go on one line.
  virtual int lineWidth() const = 0;
  const int gap_;
};

class Ends : public Pair {
 public:
  using Pair::Pair;
  void layout(const GtkAllocation& area) override {
    const bool line = area.width >= lineWidth();
    int y = area.y;
    for (GtkWidget* child : children) {
      const int width = std::min(naturalWidth(child), area.width), height = heightOf(child, width);
      const int free = area.width - width;
      // The last child goes right, or the first one in right-to-left languages. On a line, a child
      // 100 wide in an area of 400 is moved by 300 or 0; stacked, it is centred by 150.
      const bool right = (child == children[1]) != rtl();
      place(child,
            {area.x + (line ? right * free : free / 2), line ? area.y + (area.height - height) / 2 : y, width, height});
      y += height + gap_;
    }
  }

 private:
  int lineWidth() const override { return naturalWidth(children[0]) + gap_ + naturalWidth(children[1]); }
};

class Halves : public Pair {
 public:
  Halves(int gap, El first, El last, int percent, bool lastOnTop)
      : Pair(gap, first, last), percent_(percent), lastOnTop_(lastOnTop) {}
  void layout(const GtkAllocation& area) override {
    if (area.width >= lineWidth()) {
      // The last child gets what remains, so rounding loses no pixel: 410 wide with a gap of 10
      // and 30 percent gives 120 and 280.
      const int first = (area.width - gap_) * percent_ / 100, last = area.width - gap_ - first;
      place(children[0], {rtl() ? area.x + last + gap_ : area.x, area.y, first, area.height});
      place(children[1], {rtl() ? area.x : area.x + first + gap_, area.y, last, area.height});
    } else {
      GtkWidget *above = children[0], *below = children[1];
      // Swapping changes only the order, not the sum of the heights, so heightFor() needn't know
      // of it.
      if (lastOnTop_) std::swap(above, below);
      const int height = heightOf(above, area.width);
      place(above, {area.x, area.y, area.width, height});
      place(below, {area.x, area.y + height + gap_, area.width, heightOf(below, area.width)});
    }
  }

 private:
  int lineWidth() const override {
    // The whole width of which this percentage still holds the part, rounded up: 100 at 30 percent
    // needs 334, as 333 would leave only 99. Both shares are divisors, so the percentage must lie
    // between 1 and 99.
    const auto whole = [](GtkWidget* part, int percent) { return (naturalWidth(part) * 100 + percent - 1) / percent; };
    return std::max(whole(children[0], percent_), whole(children[1], 100 - percent_)) + gap_;
  }
  const int percent_;
  const bool lastOnTop_;
};

// Changes its form at the fixed width from_, whatever its children would like to have.
class Beside : public Custom {
 public:
  Beside(int gap, int from, int lastWidth, El first, El last) : gap_(gap), from_(from), lastWidth_(lastWidth) {
    root().add({first, last});
  }
  Size minimum() const override {
    const int width = Custom::minimum().width;
    return {width, heightFor(width)};
  }
  int heightFor(int width) const override {
    if (width < from_) return heightOf(children[0], width) + gap_ + heightOf(children[1], width);
    const int last = lastOf(width);
    return std::max(heightOf(children[0], width - gap_ - last), heightOf(children[1], last));
  }
  void layout(const GtkAllocation& area) override {
    if (area.width < from_) {
      const int height = heightOf(children[0], area.width);
      place(children[0], {area.x, area.y, area.width, height});
      // Stacked, the last child takes all the height that is left, not just its own.
      place(children[1], {area.x, area.y + height + gap_, area.width, area.height - height - gap_});
      return;
    }
    const int last = lastOf(area.width), first = area.width - gap_ - last;
    place(children[0], {rtl() ? area.x + last + gap_ : area.x, area.y, first, area.height});
    place(children[1], {rtl() ? area.x : area.x + first + gap_, area.y, last, area.height});
  }

 private:
  // Without a fixed width it is half of what the gap leaves: 300 of 610 with a gap of 10.
  int lastOf(int width) const { return lastWidth_ ? lastWidth_ : (width - gap_) / 2; }
  const int gap_, from_, lastWidth_;
};

class Spaced : public Custom {
 public:
  Spaced(int space, El content) : space_(space) { root().add(content); }
  Size natural() const override {
    const Size size = Custom::natural();
    return {size.width + 2 * space_, size.height};
  }
  void layout(const GtkAllocation& area) override {
    // Shares out only what exceeds the minimum. With a minimum of 300 and a space of 20, an area
    // of 320 leaves 10 on each side, 340 or more the full 20, and 300 or less none.
    const int space = std::clamp((area.width - minimum().width) / 2, 0, space_);
    place(children[0], {area.x + space, area.y, area.width - 2 * space, area.height});
  }

 private:
  const int space_;
};

class ThreeParts : public Custom {
 public:
  // The scroller around the middle part may report a smaller width than its content has, so the
  // content is kept as well, for layout() to measure.
  ThreeParts(int gap, El start, El middle, El end) : gap_(gap), middle_(middle) {
    root().add({start, scrollSideways(middle), end});
  }
  Size natural() const override {
    int width = 2 * gap_;
    for (GtkWidget* part : children) width += naturalWidth(part);
    return {width, Custom::natural().height};
  }
  void layout(const GtkAllocation& area) override {
    GtkRequestedSize widths[3];
    int rest = area.width - 2 * gap_;
    for (int i = 0; i < 3; ++i) {
      widths[i].data = nullptr;
      GtkWidget* part = i == 1 ? middle_ : children[i];
      gtk_widget_get_preferred_width(part, &widths[i].minimum_size, &widths[i].natural_size);
      rest -= widths[i].minimum_size;
    }
    // GTK raises each minimum_size towards its natural_size, so from here on these fields hold the
    // widths to use. If there is nothing to share out, they stay at the minimum.
    if (rest > 0) gtk_distribute_natural_allocation(rest, 3, widths);
    const int start = widths[0].minimum_size, end = widths[2].minimum_size;
    // The middle part alone gives way when room is short, and its scroller makes up for that.
    const int middle = std::min(widths[1].minimum_size, std::max(area.width - 2 * gap_ - start - end, 0));
    // Centred in the whole area unless an end is in the way: in 400 with a gap of 10, ends of 150
    // and 40 and a middle of 120, the centred 140 becomes 160. The inner max keeps the upper bound
    // from falling below the lower one, which std::clamp doesn't allow.
    const int left =
        std::clamp((area.width - middle) / 2, start + gap_, std::max(area.width - end - gap_ - middle, start + gap_));
    const auto put = [&](int part, int x, int width) {
      // Positions count from the side where reading starts, and are mirrored here for
      // right-to-left languages.
      place(children[part], {area.x + (rtl() ? area.width - x - width : x), area.y, width, area.height});
    };
    put(0, 0, start), put(1, left, middle), put(2, area.width - end, end);
  }

 private:
  const int gap_;
  GtkWidget* const middle_;
};

// Needs at least one form, as the last one is the fallback. Its minimum height is that of the last
// form, but its width suits the widest of them, so the width doesn't depend on the form shown.
class FirstThatFits : public Custom {
 public:
  explicit FirstThatFits(const std::vector<El>& forms) { root().add(forms); }
  Size minimum() const override {
    int lowest = 0, widest = 0;
    gtk_widget_get_preferred_height(children.back(), &lowest, nullptr);
    for (GtkWidget* form : children) widest = std::max(widest, naturalWidth(form));
    return {widest, lowest};
  }
  void layout(const GtkAllocation& area) override {
    const auto fits = [&](GtkWidget* form) { return heightOf(form, area.width) <= area.height; };
    const auto first = std::ranges::find_if(children, fits);
    GtkWidget* shown = first == children.end() ? children.back() : *first;
    // The other forms remain children and are merely not mapped, so a later layout can choose them
    // again.
    for (GtkWidget* form : children) gtk_widget_set_child_visible(form, form == shown);
    const int height = std::min(heightOf(shown, area.width), area.height);
    place(shown, {area.x, area.y + (area.height - height) / 2, area.width, height});
  }
};

}  // namespace

El spaced(int space, El content) { return make<Spaced>(space, content); }
El threeParts(int gap, El start, El middle, El end) { return make<ThreeParts>(gap, start, middle, end); }
El firstThatFits(const std::vector<El>& forms) { return make<FirstThatFits>(forms); }
El scrollSideways(El content) {
  const El area = gtk_scrolled_window_new(nullptr, nullptr);
  auto* window = area.as<GtkScrolledWindow>();
  // EXTERNAL scrolls without showing a scrollbar; NEVER makes the height follow the content.
  gtk_scrolled_window_set_policy(window, GTK_POLICY_EXTERNAL, GTK_POLICY_NEVER);
  gtk_scrolled_window_set_propagate_natural_width(window, TRUE);
  GtkAdjustment* position = gtk_scrolled_window_get_hadjustment(window);
  onEvent(area, "scroll-event", [position](GdkEvent* event) {
    double x = 0, y = 0;
    // Devices without smooth scrolling report only a direction, which counts as one step up or
    // down.
    if (!gdk_event_get_scroll_deltas(event, &x, &y)) {
      y = event->scroll.direction == GDK_SCROLL_DOWN ? 1 : event->scroll.direction == GDK_SCROLL_UP ? -1 : 0;
    }
    constexpr double kStep = 52;  // a button
    gtk_adjustment_set_value(position, gtk_adjustment_get_value(position) + kStep * (x + y));
    return true;
  });
  return area.add(content);
}

std::shared_ptr<app::ValueNotifier<double>> textSize() {
  // Made once and shared by all callers, so the settings get a single handler, which also keeps
  // the notifier alive.
  static const auto size = [] {
    const auto now = std::make_shared<app::ValueNotifier<double>>(textFactor());
    on(gtk_settings_get_default(), "notify::gtk-xft-dpi", [now] { now->set(textFactor()); });
    return now;
  }();
  return size;
}

int widthForText(int width) { return int(width * std::max(1., textFactor())); }
El limitWidth(int width, El content) { return make<LimitWidth>(width, content); }
void changeLimit(El limited, int width) {
  // Only for what limitWidth() returned: the stored pointer is used without a check.
  static_cast<LimitWidth*>(g_object_get_data(limited.as<GObject>(), LimitWidth::kKey))->change(width);
}
El atMost(int width, El content) { return make<AtMost>(width, content); }
El ends(int gap, El first, El last) { return make<Ends>(gap, first, last); }
El halves(int gap, El first, El last, int percent, bool lastOnTop) {
  return make<Halves>(gap, first, last, percent, lastOnTop);
}
El beside(int gap, int from, El first, El last, int lastWidth) {
  return make<Beside>(gap, from, lastWidth, first, last);
}

void moveTo(El place, const std::vector<El>& parts) {
  for (GtkWidget* part : parts) {
    // Removing a part drops its former container's reference, which may be the last one, so this
    // one keeps it alive until it is added again.
    g_object_ref(part);
    if (GtkWidget* former = gtk_widget_get_parent(part)) gtk_container_remove(GTK_CONTAINER(former), part);
    place.add(part);
    g_object_unref(part);
  }
}

}  // namespace ui
