#include "toolkit/widgets/component.h"

#include <algorithm>
#include <cmath>

#include "toolkit/widgets/animations.h"

namespace ui {

// A component may have another one's root as its own: the widget keeps them all.
using Owned = std::vector<std::unique_ptr<Component>>;
static Owned* ownedBy(GtkWidget* widget) {
  return static_cast<Owned*>(g_object_get_data(G_OBJECT(widget), "components"));
}

void Component::setRoot(El root) {
  root_ = root;
  on(root, "destroy", [this] { lifetime_ = std::make_unique<app::Lifetime>(); });
  auto* owned = ownedBy(root);
  if (!owned) {
    owned = new Owned;
    g_object_set_data_full(G_OBJECT(root.operator GtkWidget*()), "components", owned,
                           [](gpointer data) { delete static_cast<Owned*>(data); });
  }
  owned->emplace_back(this);
}

void Component::retire(GtkWidget* widget) {
  if (const auto* owned = ownedBy(widget)) {
    for (const auto& component : *owned) component->lifetime_->end();
  }
  if (!GTK_IS_CONTAINER(widget)) return;
  gtk_container_forall(GTK_CONTAINER(widget), [](GtkWidget* child, gpointer) { retire(child); }, nullptr);
}

namespace {

struct AppCustom {
  GtkContainer parent;
  Custom* self;
};
struct AppCustomClass {
  GtkContainerClass parent;
};
G_DEFINE_TYPE(AppCustom, app_custom, GTK_TYPE_CONTAINER)

Custom* selfOf(gpointer widget) { return static_cast<AppCustom*>(widget)->self; }

struct Edges {
  int left = 0, top = 0, width = 0, height = 0;  // width and height: of both sides together
  void add(const GtkBorder& edge) {
    left += edge.left, top += edge.top;
    width += edge.left + edge.right, height += edge.top + edge.bottom;
  }
};
using GetEdge = void (*)(GtkStyleContext*, GtkStateFlags, GtkBorder*);

/// What the theme puts around the content.
Edges edges(GtkWidget* widget, std::initializer_list<GetEdge> kinds) {
  GtkStyleContext* style = gtk_widget_get_style_context(widget);
  Edges all;
  for (const GetEdge kind : kinds) {
    GtkBorder edge;
    kind(style, gtk_style_context_get_state(style), &edge);
    all.add(edge);
  }
  return all;
}
Edges around(GtkWidget* widget) {
  return edges(widget, {gtk_style_context_get_margin, gtk_style_context_get_border, gtk_style_context_get_padding});
}

void draw(GtkWidget* widget, cairo_t* cr) {
  Custom* self = selfOf(widget);
  GtkStyleContext* style = gtk_widget_get_style_context(widget);
  const int width = gtk_widget_get_allocated_width(widget), height = gtk_widget_get_allocated_height(widget);
  const Edges margin = edges(widget, {gtk_style_context_get_margin}), all = around(widget);
  const auto box = [&](auto render) {
    render(style, cr, margin.left, margin.top, width - margin.width, height - margin.height);
  };
  box(gtk_render_background);
  const Size content{width - all.width, height - all.height};
  cairo_save(cr);
  if (self->clipRadius) {
    roundedPath(cr, all.left, all.top, content.width, content.height, self->clipRadius);
    cairo_clip(cr);
  }
  const auto inContent = [&](auto paint) {
    cairo_save(cr);
    cairo_translate(cr, all.left, all.top);
    paint();
    cairo_restore(cr);
  };
  inContent([&] { self->draw(cr, content); });
  for (GtkWidget* child : self->children) gtk_container_propagate_draw(GTK_CONTAINER(widget), child, cr);
  cairo_restore(cr);
  inContent([&] { self->drawOver(cr, content); });
  box(gtk_render_frame);
}

void app_custom_init(AppCustom* widget) { gtk_widget_set_has_window(GTK_WIDGET(widget), FALSE); }

void app_custom_class_init(AppCustomClass* type) {
  auto* widget = GTK_WIDGET_CLASS(type);
  auto* container = GTK_CONTAINER_CLASS(type);
  widget->get_preferred_width = [](GtkWidget* w, int* minimum, int* natural) {
    const int extra = around(w).width;
    *minimum = selfOf(w)->minimum().width + extra;
    *natural = std::max(*minimum, selfOf(w)->natural().width + extra);
  };
  widget->get_preferred_height = [](GtkWidget* w, int* minimum, int* natural) {
    const int extra = around(w).height;
    *minimum = selfOf(w)->minimum().height + extra;
    *natural = std::max(*minimum, selfOf(w)->natural().height + extra);
  };
  widget->get_request_mode = [](GtkWidget* w) {
    constexpr int kWide = 10'000;  // any width will do that can be calculated with
    return selfOf(w)->heightFor(kWide) < 0 ? GTK_SIZE_REQUEST_CONSTANT_SIZE : GTK_SIZE_REQUEST_HEIGHT_FOR_WIDTH;
  };
  widget->get_preferred_height_for_width = [](GtkWidget* w, int width, int* minimum, int* natural) {
    const Edges all = around(w);
    const int height = selfOf(w)->heightFor(width - all.width);
    if (height < 0) return gtk_widget_get_preferred_height(w, minimum, natural);
    *minimum = *natural = height + all.height;
  };
  widget->size_allocate = [](GtkWidget* w, GtkAllocation* area) {
    gtk_widget_set_allocation(w, area);
    const Edges all = around(w);
    selfOf(w)->layout({area->x + all.left, area->y + all.top, std::max(0, area->width - all.width),
                       std::max(0, area->height - all.height)});
  };
  widget->draw = [](GtkWidget* w, cairo_t* cr) -> gboolean { return draw(w, cr), FALSE; };
  container->add = [](GtkContainer* c, GtkWidget* child) {
    selfOf(c)->children.push_back(child);
    gtk_widget_set_parent(child, GTK_WIDGET(c));
  };
  container->remove = [](GtkContainer* c, GtkWidget* child) {
    std::erase(selfOf(c)->children, child);
    gtk_widget_unparent(child);
    gtk_widget_queue_resize(GTK_WIDGET(c));
  };
  container->forall = [](GtkContainer* c, gboolean, GtkCallback call, gpointer data) {
    if (!selfOf(c)) return;
    const auto children = selfOf(c)->children;  // the callback may remove the child
    for (GtkWidget* child : children) call(child, data);
  };
  container->child_type = [](GtkContainer*) -> GType { return GTK_TYPE_WIDGET; };
  gtk_widget_class_set_css_name(widget, "custom");
}

}  // namespace

GType Custom::type() { return app_custom_get_type(); }
Custom::Custom(GType type) {
  auto* widget = static_cast<AppCustom*>(g_object_new(type, nullptr));
  widget->self = this;
  setRoot(GTK_WIDGET(widget));
}
Size Custom::minimum() const {
  Size size;
  for (GtkWidget* child : children) {
    GtkRequisition least;
    gtk_widget_get_preferred_size(child, &least, nullptr);
    size = {std::max(size.width, least.width), std::max(size.height, least.height)};
  }
  return size;
}
Size Custom::natural() const { return minimum(); }
void Custom::layout(const GtkAllocation& area) {
  for (GtkWidget* child : children) {
    GtkAllocation whole = area;
    gtk_widget_size_allocate(child, &whole);
  }
}
void Custom::raise(GtkWidget* child) {
  std::erase(children, child);
  children.push_back(child);
  gtk_widget_queue_draw(child);
  if (!gtk_widget_get_realized(child)) return;
  // Whatever takes clicks inside it has an invisible window of its own.
  GList* windows = gdk_window_get_children(gtk_widget_get_window(child));  // topmost first
  for (GList* item = g_list_last(windows); item; item = item->prev) {
    gpointer owner = nullptr;
    gdk_window_get_user_data(GDK_WINDOW(item->data), &owner);
    if (owner && (owner == child || gtk_widget_is_ancestor(GTK_WIDGET(owner), child)))
      gdk_window_raise(GDK_WINDOW(item->data));
  }
  g_list_free(windows);
}

Animated::Animated(GtkWidget* widget, double value, bool resizes)
    : widget_(widget), value_(value), target_(value), resizes_(resizes) {
  g_object_add_weak_pointer(G_OBJECT(widget_), reinterpret_cast<gpointer*>(&widget_));
}
Animated::~Animated() {
  if (!widget_) return;
  if (tick_) gtk_widget_remove_tick_callback(widget_, tick_);
  g_object_remove_weak_pointer(G_OBJECT(widget_), reinterpret_cast<gpointer*>(&widget_));
}
bool wantsAnimations(GtkWidget* widget) {
  gboolean wanted = TRUE;
  g_object_get(gtk_widget_get_settings(widget), "gtk-enable-animations", &wanted, nullptr);
  return wanted;
}
void Animated::moveTo(double target, std::chrono::milliseconds time) {
  if (target == target_ || !widget_) return;
  target_ = target;
  from_ = value_;
  start_ = 0;
  duration_ = std::chrono::microseconds(time).count();
  if (!wantsAnimations(widget_) || !duration_ || !gtk_widget_get_mapped(widget_)) {
    value_ = target;
    show();
  } else if (!tick_) {
    tick_ = gtk_widget_add_tick_callback(widget_, tick, this, nullptr);
  }
}
void Animated::show() { resizes_ ? gtk_widget_queue_resize(widget_) : gtk_widget_queue_draw(widget_); }
gboolean Animated::tick(GtkWidget*, GdkFrameClock* clock, gpointer data) {
  auto* self = static_cast<Animated*>(data);
  const gint64 now = gdk_frame_clock_get_frame_time(clock);
  if (!self->start_) self->start_ = now;
  const double t = std::min(1.0, double(now - self->start_) / double(self->duration_));
  self->value_ = self->from_ + (self->target_ - self->from_) * (1 - std::pow(1 - t, 3));
  self->show();
  if (t < 1) return G_SOURCE_CONTINUE;
  self->tick_ = 0;
  return G_SOURCE_REMOVE;
}

FrameTime::FrameTime(GtkWidget* widget) {
  on(widget, "map", [=, this] { start(widget); });
  on(widget, "unmap", [=, this] {
    if (tick_) gtk_widget_remove_tick_callback(widget, std::exchange(tick_, 0));
  });
}
void FrameTime::start(GtkWidget* widget) {
  if (!wantsAnimations(widget)) return;
  auto tick = +[](GtkWidget* widget, GdkFrameClock* clock, gpointer self) -> gboolean {
    static_cast<FrameTime*>(self)->now_ = gdk_frame_clock_get_frame_time(clock);
    gtk_widget_queue_draw(widget);
    return G_SOURCE_CONTINUE;
  };
  tick_ = gtk_widget_add_tick_callback(widget, tick, this, nullptr);
}

int widthAround(GtkWidget* widget) { return around(widget).width; }

void roundedPath(cairo_t* cr, double x, double y, double width, double height, double radius) {
  const double r = std::min({radius, width / 2, height / 2});
  cairo_new_sub_path(cr);
  cairo_arc(cr, x + width - r, y + r, r, -G_PI_2, 0);
  cairo_arc(cr, x + width - r, y + height - r, r, 0, G_PI_2);
  cairo_arc(cr, x + r, y + height - r, r, G_PI_2, G_PI);
  cairo_arc(cr, x + r, y + r, r, G_PI, 3 * G_PI_2);
  cairo_close_path(cr);
}

}  // namespace ui
