#include "toolkit/widgets/layers.h"

#include <algorithm>
#include <cmath>

#include "toolkit/widgets/dismissal.h"
#include "toolkit/widgets/keyboard.h"
#include "toolkit/widgets/presses.h"

namespace ui {

// GTK cuts off what lies outside an overlay child's own window, so each layer gets this much room
// around its content, for the shadow.
constexpr int kShadow = 32;

static Layers* latest = nullptr;

Layers::~Layers() {
  if (latest == this) latest = nullptr;
}

/// Before anything in the window gets the keyboard, `allows` is asked.
static void guardKeyboard(GtkWidget* window, std::function<bool(GtkWidget* asking)> allows) {
  using Guard = std::function<bool(GtkWidget*)>;
  auto ask = +[](GtkWidget* window, GtkWidget* asking, Guard* allows) {
    if (asking && !(*allows)(asking)) g_signal_stop_emission_by_name(window, "set-focus");
  };
  g_signal_connect_data(
      window, "set-focus", G_CALLBACK(ask), new Guard(std::move(allows)),
      [](gpointer data, GClosure*) { delete static_cast<Guard*>(data); }, GConnectFlags(0));
}

GtkWidget* pageOf(GtkWidget* widget) {
  if (gtk_style_context_has_class(gtk_widget_get_style_context(widget), "replaces-form")) return widget;
  GtkWidget* parent = gtk_widget_get_parent(widget);
  const bool isPage = !parent || GTK_IS_STACK(parent) || g_object_get_data(G_OBJECT(parent), "layers");
  return isPage ? widget : pageOf(parent);
}

/// Somebody who presses twice means what the first press has hit. By then something else may be there that nobody has
/// read yet, such as "Remove".
class Presses {
 public:
  void forget() { time_ = 0; }

 protected:
  /// `soon`: whether it comes so quickly after the last one that both may have been meant for the same thing.
  /// `inRhythm`: whether it may be one of several with which somebody goes down a list whose rows go by them.
  bool isAstray(GtkWidget* hit, guint32 time, bool soon, bool inRhythm = false) {
    GtkWidget* const page = hit ? pageOf(hit) : nullptr;
    GtkWidget* const button = hit ? gtk_widget_get_ancestor(hit, GTK_TYPE_BUTTON) : nullptr;
    const std::string names = namesOf(button, page);
    const bool isSamePage = page == page_.get();
    // The button went with the first press, and the next row of a list has taken its place, say, which may be that of
    // another "Guest". Somebody who goes on down the list needn't stop for that: the next press counts as soon as it is
    // late enough after the first.
    const bool isAnother = hasRowGone() || (names != names_ && !names_.empty());
    if (soon && isSamePage && !isThere() && isAnother) return true;
    time_ = time;
    // That was the last row, and what has come there does something else.
    if (inRhythm && hasRowGone() && button && !gtk_widget_is_ancestor(button, list_.get())) return true;
    // A page, a dialog or a menu has opened, or the button has moved away. Then a third press is astray, too.
    if (soon && (!isSamePage || (isThere() && button != button_.get()))) return true;
    page_ = page, button_ = button, names_ = names, list_ = listOf(button), counted_ = time;
    return false;
  }

  /// Whether the last press was on a row that went by it.
  bool hasRowGone() const { return list_.get() && !isThere(); }

  guint32 time_ = 0;     // 0: there was none
  guint32 counted_ = 0;  // when the last one came that wasn't astray

 private:
  /// The button that was pressed last.
  bool isThere() const { return button_.get() && gtk_widget_get_mapped(button_.get()); }

  /// What screen readers say of it and of what it is in. A button that was only built anew has the same.
  static std::string namesOf(GtkWidget* button, GtkWidget* page) {
    std::string names;
    for (GtkWidget* at = button; at && at != page; at = gtk_widget_get_parent(at)) {
      AtkObject* const spoken = gtk_widget_get_accessible(at);
      for (const char* words : {atk_object_get_name(spoken), atk_object_get_description(spoken)})
        if (words) names += words + std::string("\n");
    }
    return names;
  }

  /// The list around it if its rows go by their own buttons.
  static GtkWidget* listOf(GtkWidget* button) {
    while (button && !g_object_get_data(G_OBJECT(button), kRowsGo)) button = gtk_widget_get_parent(button);
    return button;
  }

  WidgetMark page_, button_, list_;
  std::string names_;
};

// ms; people who let in one after another take half a second for each, or a whole one, and may notice only at the
// second press too many that all are in.
constexpr guint32 kRhythm = 2000;

static class Clicks : public Presses {
 public:
  bool isAstray(const GdkEvent& press, bool isCovered) {
    int pause = 0, distance = 0;
    g_object_get(gtk_settings_get_default(), "gtk-double-click-time", &pause, "gtk-double-click-distance", &distance,
                 nullptr);
    double x = 0, y = 0;
    gdk_event_get_root_coords(&press, &x, &y);
    const guint32 time = gdk_event_get_time(&press);
    const double moved = std::max(std::abs(x - x_), std::abs(y - y_));
    const int reach = 4 * distance;  // the hand isn't quite still
    const bool again = time_ && time - time_ < guint32(pause) && moved <= (hasRowGone() ? reach : distance);
    const bool inRhythm = time_ && time - counted_ < kRhythm && moved <= reach;
    x_ = x, y_ = y;
    GtkWidget* const hit = gtk_get_event_widget(const_cast<GdkEvent*>(&press));
    return wasAstray_ = Presses::isAstray(hit, time, again, inRhythm) || isCovered;
  }
  bool wasAstray() const { return wasAstray_; }

 private:
  double x_ = 0, y_ = 0;
  bool wasAstray_ = false;
} clicks;

bool isDoubleClick(const GdkEventButton& press) { return press.type == GDK_2BUTTON_PRESS && !clicks.wasAstray(); }

/// Enter and the space bar press what has the keyboard. Any other key between two presses shows that the user has
/// looked.
static class Keystrokes : public Presses {
 public:
  bool isAstray(GtkWidget* window, const GdkEventKey& press) {
    const guint keys[] = {GDK_KEY_Return, GDK_KEY_KP_Enter, GDK_KEY_ISO_Enter, GDK_KEY_space, GDK_KEY_KP_Space};
    GtkWidget* const focus = focusOf(window);
    const bool types = press.keyval == GDK_KEY_space && (GTK_IS_EDITABLE(focus) || GTK_IS_TEXT_VIEW(focus));
    if (types || std::ranges::find(keys, press.keyval) == std::end(keys)) {
      forget();
      return false;
    }
    int pause = 0;
    g_object_get(gtk_settings_get_default(), "gtk-double-click-time", &pause, nullptr);
    const bool again = time_ && (isHeld_ || press.time - time_ < guint32(pause));
    isHeld_ = true;
    return Presses::isAstray(focus, press.time, again);
  }
  void release() { isHeld_ = false; }  // until then it is the same press that repeats

 private:
  bool isHeld_ = false;
} keystrokes;

Layers::Layers() {
  latest = this;
  const El overlay = El(gtk_overlay_new()).css("app");
  g_object_set_data(overlay.as<GObject>(), "layers", this);
  auto place = +[](GtkOverlay*, GtkWidget* child, GdkRectangle* result, Layers* self) -> gboolean {
    return self->place(child, result);
  };
  g_signal_connect(overlay, "get-child-position", G_CALLBACK(place), this);
  auto inWindow = +[](GtkWidget* widget, GtkWidget*, Layers* self) {
    GtkWidget* window = gtk_widget_get_toplevel(widget);
    if (!GTK_IS_WINDOW(window)) return;
    onEvent(window, "key-press-event", [self, window, alive = self->lifetime()](GdkEvent* event) {
      return *alive && (keystrokes.isAstray(window, event->key) || self->handleKey(window, event));
    });
    onEvent(window, "key-release-event", [](GdkEvent*) {
      keystrokes.release();
      return false;
    });
    guardKeyboard(window, [self, alive = self->lifetime()](GtkWidget* asking) {
      return !*alive || self->mayHaveKeyboard(asking);
    });
  };
  g_signal_connect(overlay, "hierarchy-changed", G_CALLBACK(inWindow), this);
  guardPresses(overlay, [this](const GdkEvent& press) {
    // What has opened gets its size only with the next frame. Presses that come before, as to a busy program, fall
    // through it: a second one would open it again.
    const Open* const opened = top();
    return clicks.isAstray(press, opened && gtk_widget_get_allocated_width(opened->surface) <= 1);
  });
  on(overlay, "size-allocate", [this] { resized_.start(0ms, [this] { windowSize()->set(size()); }); });
  setRoot(overlay);
}

Layers& Layers::of(GtkWidget* widget) {
  for (GtkWidget* at = widget; at; at = gtk_widget_get_parent(at)) {
    if (gpointer layers = g_object_get_data(G_OBJECT(at), "layers")) return *static_cast<Layers*>(layers);
  }
  g_assert(latest);
  return *latest;
}

void Layers::setPage(El page) {
  if (const El old = root().child()) gtk_widget_destroy(old);
  root().add(page);
}

Size Layers::size() const { return {gtk_widget_get_allocated_width(root()), gtk_widget_get_allocated_height(root())}; }

constexpr const char* kThrough = "dismiss-through";

void dismissThrough(El content, Action action) {
  const auto free = +[](gpointer action) { delete static_cast<Action*>(action); };
  g_object_set_data_full(content.as<GObject>(), kThrough, new Action(std::move(action)), free);
}

void dismissByHand(const Layer layer) {
  const auto* through = static_cast<Action*>(g_object_get_data(layer.content.as<GObject>(), kThrough));
  const Action action = through ? *through : Action(layer.dismiss);
  action();
}

/// Takes the clicks beside the content, on the sheet over the page and in the room for the shadow.
static GtkWidget* addBarrier(GtkOverlay* overlay, El surface, const Layer& layer) {
  const El barrier = El(gtk_event_box_new()).css("barrier").css(layer.barrier);
  auto outside = [layer](GdkEvent* event) {
    if (!layer.dismissible || !layer.besideDismisses || event->type != GDK_BUTTON_PRESS) return true;
    dismissByHand(layer);
    clicks.forget();  // what lies there was in view, and the next click may be meant for it
    return true;
  };
  onEvent(barrier, "button-press-event", outside);
  onEvent(surface, "button-press-event", [=, content = layer.content](GdkEvent* event) {
    GtkAllocation card;
    gtk_widget_get_allocation(content, &card);
    const GdkRectangle point{int(event->button.x), int(event->button.y), 1, 1};
    const bool inside = gtk_get_event_widget(event) != surface || gdk_rectangle_intersect(&card, &point, nullptr);
    return inside || outside(event);
  });
  gtk_overlay_add_overlay(overlay, barrier);
  gtk_widget_show(barrier);
  return barrier;
}

void takeKeyboard(El surface) {
  if (gtk_container_get_focus_child(surface.as<GtkContainer>())) return;  // a control asked for it
  GtkWidget* const window = gtk_widget_get_toplevel(surface);
  if (!GTK_IS_WINDOW(window)) return;  // it opens together with its page
  if (gtk_window_get_focus_visible(GTK_WINDOW(window))) {
    gtk_widget_child_focus(surface, GTK_DIR_TAB_FORWARD);
    return;
  }
  giveKeyboard(surface);
}

/// Whether all of its content gets the presses on it. Of a toast, only its buttons do; but in what lets presses
/// through, GTK looks for the lines of a menu that scrolls beside where they are.
static bool takesPresses(const Layer& layer) { return layer.barrier || gtk_widget_get_has_window(layer.content); }

int Layers::open(Layer layer) {
  if (layer.barrier && !layer.isAnchored) willCover();  // not for a menu, which a new form of the window would close
  auto* overlay = root().as<GtkOverlay>();
  // A layer that leaves the page in use lets clicks through, also those on a menu that it covers.
  const El surface = layer.barrier ? El(gtk_event_box_new()) : row(0);
  Open open{++lastId_, layer, surface, nullptr, {}};
  if (layer.barrier) {
    open.previousFocus = focusOf(root());
    open.barrier = addBarrier(overlay, surface, layer);
  }
  if (layer.owner) {
    auto leave = +[](GtkWidget* content) { Layers::of(content).dismiss(content); };
    const auto leaveWith = [&](GtkWidget* widget, const char* signal) {
      g_signal_connect_object(widget, signal, G_CALLBACK(leave), layer.content, G_CONNECT_SWAPPED);
    };
    leaveWith(layer.isAnchored ? layer.owner : pageOf(layer.owner), "unmap");
    leaveWith(layer.owner, "destroy");
  }
  layers_.push_back(open);
  surface.css("layer").css("fades", layer.fades);
  surface.add(row(0, {layer.content.expand(true, true)}).margin(kShadow, kShadow));
  gtk_overlay_add_overlay(overlay, surface);
  gtk_overlay_set_overlay_pass_through(overlay, surface, !takesPresses(layer));
  gtk_widget_show_all(surface);
  if (layer.barrier) takeKeyboard(surface);
  return open.id;
}

std::function<void()> Layers::closeNext() {
  return [this, id = lastId_ + 1, alive = lifetime()] {
    if (*alive) close(id);
  };
}

void Layers::close(int id) {
  const auto found = std::ranges::find(layers_, id, &Open::id);
  if (found == layers_.end() || found->closing) return;
  found->closing = true;  // stays in place while it fades out
  const Open closed = *found;
  GtkWidget* focus = closed.previousFocus.get();
  GtkWidget* const now = focusOf(root());
  if (!closed.barrier && now && gtk_widget_is_ancestor(now, closed.surface)) focus = formerKeyboard(root().child());
  // A window that closes is hidden first, and then keeps a widget too long that it has just given the keyboard to.
  if (focus && gtk_widget_get_mapped(focus) && gtk_widget_is_visible(focus)) giveKeyboardBack(focus);
  app::spawn(removeAfterTransition(closed));
}

void Layers::dismiss(GtkWidget* inside) {
  const auto open = std::ranges::find_if(
      layers_, [inside](const Open& open) { return gtk_widget_is_ancestor(inside, open.surface); });
  if (open != layers_.end()) std::function(open->layer.dismiss)();
}

/// Lets presses through this window and all windows in it, to what lies below.
static void letThrough(GdkWindow* window) {
  gdk_window_set_pass_through(window, TRUE);
  GList* children = gdk_window_get_children(window);
  for (GList* each = children; each; each = each->next) letThrough(GDK_WINDOW(each->data));
  g_list_free(children);
}

app::Task<void> Layers::removeAfterTransition(Open closed) {
  const bool seen = gtk_widget_get_allocated_width(closed.surface) > 1;
  if (closed.layer.fades && seen) {
    for (GtkWidget* widget : {closed.surface, closed.barrier}) {
      if (!widget) continue;
      El(widget).css("closing").enabled(false);
      gtk_overlay_set_overlay_pass_through(root().as<GtkOverlay>(), widget,
                                           TRUE);  // the page is back
      letThrough(gtk_widget_get_window(widget));
    }
    co_await app::sleepFor(kTransition);
  } else if (!gtk_widget_get_mapped(root())) {
    co_await app::sleepFor(0ms);  // the window closes, and GTK is just going through all layers
  }
  // GTK takes the layer's own window away before what is in it. A scrollbar that is just fading in would go on with
  // that after it is gone.
  gtk_widget_hide(closed.surface);
  gtk_widget_destroy(closed.surface);
  if (closed.barrier) gtk_widget_destroy(closed.barrier);
  std::erase_if(layers_, [&](const Open& open) { return open.id == closed.id; });
}

/// Lets presses beside this part of the surface through.
static void takePressesIn(GtkWidget* surface, const GdkRectangle& part) {
  GdkWindow* const window = gtk_widget_get_window(surface);
  if (!window) return;  // not on screen yet
  cairo_region_t* const shape = cairo_region_create_rectangle(&part);
  gdk_window_input_shape_combine_region(window, shape, 0, 0);
  const auto free = +[](gpointer region) { cairo_region_destroy(static_cast<cairo_region_t*>(region)); };
  g_object_set_data_full(G_OBJECT(window), "input-shape", shape, free);  // GDK doesn't tell it, and tests ask
}

bool Layers::place(GtkWidget* surface, GdkRectangle* result) {
  const auto open = std::ranges::find(layers_, surface, &Open::surface);
  if (open == layers_.end()) return false;  // a barrier: fills the window
  if (!open->closing) {                     // a closing layer fades out where it stands: its owner may be gone
    const Rect place = open->layer.place(size(), open->layer.content);
    open->place = {place.x - kShadow, place.y - kShadow, place.width + 2 * kShadow, place.height + 2 * kShadow};
    if (!open->barrier && takesPresses(open->layer))
      takePressesIn(surface, {kShadow, kShadow, place.width, place.height});
  }
  *result = open->place;
  return true;
}

std::vector<Layer> Layers::covering() const {
  std::vector<Layer> covering;
  for (auto open = layers_.rbegin(); open != layers_.rend(); ++open)
    if (open->layer.barrier && !open->closing) covering.push_back(open->layer);
  return covering;
}

Layers::Open* Layers::top() {
  for (auto open = layers_.rbegin(); open != layers_.rend(); ++open) {
    if (open->layer.barrier && !open->closing) return &*open;
  }
  return nullptr;
}

/// A page that has loaded, or a control that works again, may ask for the keyboard while a dialog lies above. It gets
/// the keyboard once the dialog closes; until then Enter must not press what is behind.
bool Layers::mayHaveKeyboard(GtkWidget* asking) {
  Open* open = top();
  if (!open || asking == open->surface || gtk_widget_is_ancestor(asking, open->surface)) return true;
  open->previousFocus = asking;
  // GTK has already noted the way to it, and Tab would begin there.
  GtkWidget* child = focusOf(root());
  while (GtkWidget* parent = child ? gtk_widget_get_parent(child) : nullptr) {
    gtk_container_set_focus_child(GTK_CONTAINER(parent), child);
    child = parent;
  }
  return false;
}

/// Tab goes round and round inside the layer.
static void moveFocus(GtkWidget* surface, GtkDirectionType direction) {
  auto* window = GTK_WINDOW(gtk_widget_get_toplevel(surface));
  gtk_window_set_focus_visible(window, TRUE);
  if (gtk_widget_child_focus(surface, direction)) return;
  GtkWidget* widget = gtk_window_get_focus(window);  // at the end: forget it and begin anew
  while (widget && widget != surface) {
    widget = gtk_widget_get_parent(widget);
    if (widget) gtk_container_set_focus_child(GTK_CONTAINER(widget), nullptr);
  }
  gtk_widget_child_focus(surface, direction);
}

bool Layers::handleKey(GtkWidget* window, GdkEvent* event) {
  const Open* open = top();
  if (!open) return false;
  // Whatever has the focus comes first: input methods use Escape and Tab too.
  if (gtk_window_propagate_key_event(GTK_WINDOW(window), &event->key)) return true;
  const auto move = [&](GtkDirectionType direction) { moveFocus(open->surface, direction); };
  switch (event->key.keyval) {
    case GDK_KEY_Escape:
      if (open->layer.dismissible) dismissByHand(open->layer);
      break;
    case GDK_KEY_Tab:
    case GDK_KEY_Down:
      move(GTK_DIR_TAB_FORWARD);
      break;
    case GDK_KEY_ISO_Left_Tab:
    case GDK_KEY_Up:
      move(GTK_DIR_TAB_BACKWARD);
      break;
    case GDK_KEY_Return:
    case GDK_KEY_KP_Enter:
    case GDK_KEY_space:
      gtk_window_activate_focus(GTK_WINDOW(window));
      break;
    case GDK_KEY_Left:
      gtk_widget_child_focus(open->surface, GTK_DIR_LEFT);
      break;
    case GDK_KEY_Right:
      gtk_widget_child_focus(open->surface, GTK_DIR_RIGHT);
      break;
  }
  return true;  // the page below has no part in it
}

std::shared_ptr<app::ValueNotifier<Size>> windowSize() {
  static const auto size = std::make_shared<app::ValueNotifier<Size>>(Size{1280, 720});
  return size;
}

Size measure(GtkWidget* content, int maxWidth) {
  while (GTK_IS_SCROLLED_WINDOW(content) || GTK_IS_VIEWPORT(content)) {
    content = gtk_bin_get_child(GTK_BIN(content));
  }
  int width = 0, height = 0;
  gtk_widget_get_preferred_width(content, nullptr, &width);
  width = std::min(width, maxWidth);
  gtk_widget_get_preferred_height_for_width(content, width, nullptr, &height);
  return {width, height};
}

}  // namespace ui
