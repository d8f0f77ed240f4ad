#include "toolkit/widgets/ui.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace ui {

El El::css(const char* classes) const {
  std::istringstream words(classes);
  for (std::string word; words >> word;) {
    gtk_style_context_add_class(gtk_widget_get_style_context(widget_), word.c_str());
  }
  return *this;
}
El El::id(const char* name) const {
  gtk_widget_set_name(widget_, name);
  return *this;
}
El El::label(const std::string& name) const {
  atk_object_set_name(gtk_widget_get_accessible(widget_), name.c_str());
  return *this;
}
El El::tooltip(const std::string& text) const {
  gtk_widget_set_tooltip_text(widget_, text.c_str());
  return *this;
}
El El::expand(bool horizontal, bool vertical) const {
  gtk_widget_set_hexpand(widget_, horizontal);
  gtk_widget_set_vexpand(widget_, vertical);
  return *this;
}
El El::align(GtkAlign horizontal, GtkAlign vertical) const {
  gtk_widget_set_halign(widget_, horizontal);
  gtk_widget_set_valign(widget_, vertical);
  return *this;
}
El El::size(int width, int height) const {
  gtk_widget_set_size_request(widget_, width, height);
  return *this;
}
El El::margin(int vertical, int horizontal) const {
  gtk_widget_set_margin_top(widget_, vertical);
  gtk_widget_set_margin_bottom(widget_, vertical);
  gtk_widget_set_margin_start(widget_, horizontal);
  gtk_widget_set_margin_end(widget_, horizontal);
  return *this;
}

El El::add(El child) const {
  gtk_container_add(as<GtkContainer>(), child);
  return *this;
}

static El box(GtkOrientation orientation, int gap, std::initializer_list<El> children) {
  GtkWidget* box = gtk_box_new(orientation, gap);
  for (GtkWidget* child : children) gtk_container_add(GTK_CONTAINER(box), child);
  return box;
}
El column(int gap, std::initializer_list<El> c) { return box(GTK_ORIENTATION_VERTICAL, gap, c); }
El row(int gap, std::initializer_list<El> c) { return box(GTK_ORIENTATION_HORIZONTAL, gap, c); }

El text(const std::string& content, const char* classes) {
  GtkWidget* label = gtk_label_new(content.c_str());
  gtk_label_set_xalign(GTK_LABEL(label), 0);
  gtk_label_set_ellipsize(GTK_LABEL(label), PANGO_ELLIPSIZE_END);
  return El(label).css(classes);
}
El paragraph(const std::string& content, const char* classes) {
  El label = text(content, classes);
  gtk_label_set_ellipsize(label.as<GtkLabel>(), PANGO_ELLIPSIZE_NONE);
  gtk_label_set_line_wrap(label.as<GtkLabel>(), TRUE);
  gtk_label_set_max_width_chars(label.as<GtkLabel>(), 48);
  return label;
}
El icon(const char* name, int size) {
  GtkWidget* image = gtk_image_new();
  setIcon(image, name);
  gtk_image_set_pixel_size(GTK_IMAGE(image), size);
  return image;
}
El scroll(El content) {
  GtkWidget* area = gtk_scrolled_window_new(nullptr, nullptr);
  gtk_scrolled_window_set_policy(GTK_SCROLLED_WINDOW(area), GTK_POLICY_AUTOMATIC,
                                 GTK_POLICY_AUTOMATIC);
  gtk_container_add(GTK_CONTAINER(area), content);
  return El(area).expand(true, true);
}
void setText(GtkWidget* label, const std::string& content) {
  gtk_label_set_text(GTK_LABEL(label), content.c_str());
}
void setIcon(GtkWidget* image, const char* name) {
  const std::string full = std::string(name) + "-symbolic";
  gtk_image_set_from_icon_name(GTK_IMAGE(image), full.c_str(), GTK_ICON_SIZE_BUTTON);
}
void setClass(GtkWidget* widget, const char* name, bool on) {
  GtkStyleContext* style = gtk_widget_get_style_context(widget);
  on ? gtk_style_context_add_class(style, name) : gtk_style_context_remove_class(style, name);
}

// ---- callbacks -------------------------------------------------------------------------------

void on(gpointer object, const char* signal, std::function<void()> handler) {
  // Swapped: the closure data comes first, so one trampoline fits signals of any arguments.
  auto call = +[](std::function<void()>* handler) { (*handler)(); };
  g_signal_connect_data(
      object, signal, G_CALLBACK(call), new std::function<void()>(std::move(handler)),
      [](gpointer data, GClosure*) { delete static_cast<std::function<void()>*>(data); },
      G_CONNECT_SWAPPED);
}
void onEvent(GtkWidget* widget, const char* signal, std::function<bool(GdkEvent*)> handler) {
  using Handler = std::function<bool(GdkEvent*)>;
  auto call = +[](GtkWidget*, GdkEvent* event, Handler* handler) -> gboolean {
    return (*handler)(event);
  };
  g_signal_connect_data(
      widget, signal, G_CALLBACK(call), new Handler(std::move(handler)),
      [](gpointer data, GClosure*) { delete static_cast<Handler*>(data); }, GConnectFlags(0));
}

El pressable(El content, const std::string& name, const char* classes,
             std::function<void()> onClick) {
  El button = gtk_button_new();
  on(button, "clicked", std::move(onClick));
  return button.add(content).css(classes).label(name);
}
El button(const std::string& caption, const char* classes, std::function<void()> onClick) {
  return pressable(gtk_label_new(caption.c_str()), caption, classes, std::move(onClick)).css("button");
}
El iconButton(const char* iconName, const std::string& tip, const char* classes,
              std::function<void()> onClick, int iconSize) {
  return pressable(icon(iconName, iconSize), tip, classes, std::move(onClick)).css("icon-button").tooltip(tip);
}

// ---- components ------------------------------------------------------------------------------

void Component::setRoot(GtkWidget* root) {
  root_ = root;
  on(root, "destroy", [this] { lifetime_ = std::make_unique<app::Lifetime>(); });
  g_object_set_data_full(G_OBJECT(root), "component", this,
                         [](gpointer self) { delete static_cast<Component*>(self); });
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

void app_custom_init(AppCustom* widget) { gtk_widget_set_has_window(GTK_WIDGET(widget), FALSE); }

void app_custom_class_init(AppCustomClass* type) {
  auto* widget = GTK_WIDGET_CLASS(type);
  auto* container = GTK_CONTAINER_CLASS(type);
  widget->get_preferred_width = [](GtkWidget* w, int* minimum, int* natural) {
    *minimum = selfOf(w)->minimum().width;
    *natural = std::max(*minimum, selfOf(w)->natural().width);
  };
  widget->get_preferred_height = [](GtkWidget* w, int* minimum, int* natural) {
    *minimum = selfOf(w)->minimum().height;
    *natural = std::max(*minimum, selfOf(w)->natural().height);
  };
  widget->size_allocate = [](GtkWidget* w, GtkAllocation* area) {
    gtk_widget_set_allocation(w, area);
    selfOf(w)->layout(*area);
  };
  widget->draw = [](GtkWidget* w, cairo_t* cr) -> gboolean {
    const Size size{gtk_widget_get_allocated_width(w), gtk_widget_get_allocated_height(w)};
    gtk_render_background(gtk_widget_get_style_context(w), cr, 0, 0, size.width, size.height);
    cairo_save(cr);
    if (const double radius = selfOf(w)->clipRadius) {
      roundedPath(cr, 0, 0, size.width, size.height, radius);
      cairo_clip(cr);
    }
    selfOf(w)->draw(cr, size);
    for (GtkWidget* child : selfOf(w)->children) {
      gtk_container_propagate_draw(GTK_CONTAINER(w), child, cr);
    }
    cairo_restore(cr);
    selfOf(w)->drawOver(cr, size);
    return FALSE;
  };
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

Custom::Custom() {
  auto* widget = static_cast<AppCustom*>(g_object_new(app_custom_get_type(), nullptr));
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

void Animated::moveTo(double target, std::chrono::milliseconds time) {
  if (target == target_) return;
  target_ = target;
  from_ = value_;
  start_ = 0;
  duration_ = std::chrono::microseconds(time).count();
  gboolean enabled = TRUE;
  g_object_get(gtk_widget_get_settings(widget_), "gtk-enable-animations", &enabled, nullptr);
  if (!enabled || !gtk_widget_get_mapped(widget_)) {
    value_ = target;
    gtk_widget_queue_draw(widget_);
  } else if (!tick_) {
    tick_ = gtk_widget_add_tick_callback(widget_, tick, this, nullptr);
  }
}
gboolean Animated::tick(GtkWidget* widget, GdkFrameClock* clock, gpointer data) {
  auto* self = static_cast<Animated*>(data);
  const gint64 now = gdk_frame_clock_get_frame_time(clock);
  if (!self->start_) self->start_ = now;
  const double t = std::min(1.0, double(now - self->start_) / double(self->duration_));
  self->value_ = self->from_ + (self->target_ - self->from_) * (1 - std::pow(1 - t, 3));
  gtk_widget_queue_draw(widget);
  if (t < 1) return G_SOURCE_CONTINUE;
  self->tick_ = 0;
  return G_SOURCE_REMOVE;
}

void roundedPath(cairo_t* cr, double x, double y, double width, double height, double radius) {
  const double r = std::min({radius, width / 2, height / 2});
  cairo_new_sub_path(cr);
  cairo_arc(cr, x + width - r, y + r, r, -G_PI_2, 0);
  cairo_arc(cr, x + width - r, y + height - r, r, 0, G_PI_2);
  cairo_arc(cr, x + r, y + height - r, r, G_PI_2, G_PI);
  cairo_arc(cr, x + r, y + r, r, G_PI, 3 * G_PI_2);
  cairo_close_path(cr);
}

// ---- controls --------------------------------------------------------------------------------

TextField::TextField(const std::string& label, const char* id, bool password)
    : entry_(gtk_entry_new()), label_(text(label, "floating")), error_(text("", "field-error")) {
  El(entry_).id(id).label(label).expand();
  GtkWidget* frame = gtk_overlay_new();
  gtk_container_add(GTK_CONTAINER(frame), entry_);
  gtk_overlay_add_overlay(GTK_OVERLAY(frame), El(label_).align(GTK_ALIGN_START, GTK_ALIGN_START));
  gtk_overlay_set_overlay_pass_through(GTK_OVERLAY(frame), label_, TRUE);
  if (password) {
    gtk_entry_set_visibility(GTK_ENTRY(entry_), FALSE);
    gtk_entry_set_icon_from_icon_name(GTK_ENTRY(entry_), GTK_ENTRY_ICON_SECONDARY, "eye-symbolic");
    on(entry_, "icon-press", [this] {
      gtk_entry_set_visibility(GTK_ENTRY(entry_), !gtk_entry_get_visibility(GTK_ENTRY(entry_)));
    });
  }
  gtk_widget_set_no_show_all(error_, TRUE);
  setRoot(column(4, {frame, error_}).css("field"));
  on(entry_, "changed", [this] { setError(""); });
  on(entry_, "notify::has-focus", [this] { refresh(); });
}
void TextField::setError(const std::string& message) {
  setText(error_, message);
  gtk_widget_set_visible(error_, !message.empty());
  setClass(root(), "error", !message.empty());
  refresh();
}
void TextField::refresh() {
  const bool focused = gtk_widget_has_focus(entry_);
  setClass(label_, "up", focused || !value().empty());
  setClass(root(), "focused", focused);
}

namespace {
class SwitchFace : public Custom {
 public:
  explicit SwitchFace(bool on) : position_(root(), on) {}
  Size minimum() const override { return {44, 24}; }
  void turn(bool on) { position_.moveTo(on); }
  void draw(cairo_t* cr, Size size) override {
    const double t = position_.value();
    const bool rtl = gtk_widget_get_direction(root()) == GTK_TEXT_DIR_RTL;
    const double travel = size.width - 24, x = rtl ? travel * (1 - t) : travel * t;
    GdkRGBA on;  // the "on" colour is the CSS colour, the "off" colour a fixed grey
    gtk_style_context_get_color(gtk_widget_get_style_context(root()), GTK_STATE_FLAG_NORMAL, &on);
    auto mix = [t](double off, double on) { return off + (on - off) * t; };
    cairo_set_source_rgb(cr, mix(.82, on.red), mix(.84, on.green), mix(.87, on.blue));
    roundedPath(cr, 0, 0, size.width, size.height, size.height / 2.0);
    cairo_fill(cr);
    cairo_set_source_rgb(cr, 1, 1, 1);
    cairo_arc(cr, x + 12, size.height / 2.0, 9, 0, 2 * G_PI);
    cairo_fill(cr);
  }

 private:
  Animated position_;
};
}  // namespace

El switchControl(const char* id, const std::string& name, bool on,
                 std::function<void(bool)> changed) {
  GtkWidget* toggle = gtk_toggle_button_new();  // brings focus, keyboard and accessibility
  auto* face = new SwitchFace(on);
  gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(toggle), on);
  gtk_container_add(GTK_CONTAINER(toggle), face->root());
  ui::on(toggle, "toggled", [toggle, face, changed = std::move(changed)] {
    const bool active = gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(toggle));
    face->turn(active);
    changed(active);
  });
  return El(toggle).id(id).label(name).css("switch").align(GTK_ALIGN_END, GTK_ALIGN_CENTER);
}

}  // namespace ui
