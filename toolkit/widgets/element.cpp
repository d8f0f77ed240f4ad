#include "toolkit/widgets/element.h"

#include <gtk/gtk-a11y.h>

#include <sstream>

#include "toolkit/widgets/composing.h"
#include "toolkit/widgets/keyboard.h"
#include "toolkit/widgets/long_text.h"
#include "toolkit/widgets/presses.h"

// A button that screen readers may call on or off. GTK's own toggle button changes with every click, whatever comes of
// it.
struct UiPressable {
  GtkButton parent_instance;
  bool wasPressed;
};
struct UiPressableClass {
  GtkButtonClass parent_class;
};
struct UiPressableAccessible {
  GtkButtonAccessible parent_instance;
};
struct UiPressableAccessibleClass {
  GtkButtonAccessibleClass parent_class;
};
G_DEFINE_TYPE(UiPressableAccessible, ui_pressable_accessible, GTK_TYPE_BUTTON_ACCESSIBLE)
G_DEFINE_TYPE(UiPressable, ui_pressable, GTK_TYPE_BUTTON)

/// What screen readers call "on": of several pages, the one that is shown is selected.
static AtkStateType onState(AtkObject* accessible) {
  return atk_object_get_role(accessible) == ATK_ROLE_PAGE_TAB ? ATK_STATE_SELECTED : ATK_STATE_CHECKED;
}
static AtkStateSet* ui_pressable_accessible_states(AtkObject* accessible) {
  auto* states = ATK_OBJECT_CLASS(ui_pressable_accessible_parent_class)->ref_state_set(accessible);
  GtkWidget* button = gtk_accessible_get_widget(GTK_ACCESSIBLE(accessible));
  const bool on = button && gtk_widget_get_state_flags(button) & GTK_STATE_FLAG_CHECKED;
  if (on) atk_state_set_add_state(states, onState(accessible));
  if (onState(accessible) == ATK_STATE_SELECTED) atk_state_set_add_state(states, ATK_STATE_SELECTABLE);
  return states;
}
static void ui_pressable_accessible_init(UiPressableAccessible*) {}
static void ui_pressable_accessible_class_init(UiPressableAccessibleClass* type) {
  ATK_OBJECT_CLASS(type)->ref_state_set = ui_pressable_accessible_states;
}
// A press with the mouse leaves the keyboard where it is, so that one can go on typing.
static void ui_pressable_init(UiPressable* button) { gtk_widget_set_focus_on_click(GTK_WIDGET(button), FALSE); }
/// Somebody who uses the mouse needs no mark of where the keyboard is. The next Tab brings it back.
static void ui_pressable_pressed(GtkButton* button) {
  GtkWidget* window = gtk_widget_get_toplevel(GTK_WIDGET(button));
  if (GTK_IS_WINDOW(window)) gtk_window_set_focus_visible(GTK_WINDOW(window), FALSE);
  GTK_BUTTON_CLASS(ui_pressable_parent_class)->pressed(button);
}
/// This comes before all that the press does, such as sending what was typed.
static void ui_pressable_clicked(GtkButton* button) {
  reinterpret_cast<UiPressable*>(button)->wasPressed = true;
  if (!ui::endWord(GTK_WIDGET(button))) g_signal_stop_emission_by_name(button, "clicked");
}
static void ui_pressable_grab_focus(GtkWidget* button) {
  ui::buttonTakesKeyboard(button);
  GTK_WIDGET_CLASS(ui_pressable_parent_class)->grab_focus(button);
}
static void ui_pressable_unmap(GtkWidget* button) {
  if (reinterpret_cast<UiPressable*>(button)->wasPressed) ui::pressedButtonGoes(button);
  GTK_WIDGET_CLASS(ui_pressable_parent_class)->unmap(button);
}
static void ui_pressable_class_init(UiPressableClass* type) {
  ui::followComposing();
  GTK_BUTTON_CLASS(type)->pressed = ui_pressable_pressed;
  GTK_BUTTON_CLASS(type)->clicked = ui_pressable_clicked;
  GTK_WIDGET_CLASS(type)->grab_focus = ui_pressable_grab_focus;
  GTK_WIDGET_CLASS(type)->unmap = ui_pressable_unmap;
  gtk_widget_class_set_accessible_type(GTK_WIDGET_CLASS(type), ui_pressable_accessible_get_type());
}

// A box that finds out anew whether its height follows from its width. GTK's own believes what a child said before it
// was filled, and then leaves room for texts as high as they would be in the narrowest window.
struct UiBox {
  GtkBox parent_instance;
};
struct UiBoxClass {
  GtkBoxClass parent_class;
};
G_DEFINE_TYPE(UiBox, ui_box, GTK_TYPE_BOX)
static void ui_box_init(UiBox*) {}
static void ui_box_class_init(UiBoxClass* type) {
  GTK_WIDGET_CLASS(type)->get_request_mode = [](GtkWidget* box) {
    const auto measure = +[](GtkWidget* child, gpointer width) {
      gtk_widget_get_preferred_width(child, static_cast<int*>(width), nullptr);
    };
    int width = 0;
    gtk_container_forall(GTK_CONTAINER(box), measure, &width);
    return GTK_WIDGET_CLASS(ui_box_parent_class)->get_request_mode(box);
  };
}

namespace ui {

namespace {

constexpr TextLimit kTooltip{kTextLine.characters, 10};

/// The label or icon that a widget shows: itself, or somewhere in a button.
GtkWidget* shown(GtkWidget* widget, GType type) {
  while (widget && !g_type_is_a(G_OBJECT_TYPE(widget), type) && GTK_IS_BIN(widget)) {
    widget = gtk_bin_get_child(GTK_BIN(widget));
  }
  return widget && g_type_is_a(G_OBJECT_TYPE(widget), type) ? widget : nullptr;
}

El box(GtkOrientation orientation, int gap, const std::vector<El>& children) {
  return El(GTK_WIDGET(g_object_new(ui_box_get_type(), "orientation", orientation, "spacing", gap, nullptr)))
      .add(children);
}

}  // namespace

El El::css(const std::string& classes, bool on) const {
  GtkStyleContext* style = gtk_widget_get_style_context(widget_);
  std::istringstream words(classes);
  for (std::string word; words >> word;) {
    on ? gtk_style_context_add_class(style, word.c_str()) : gtk_style_context_remove_class(style, word.c_str());
  }
  return *this;
}
El El::visible(bool visible) const {
  gtk_widget_set_no_show_all(widget_, !visible);  // or showing the whole page would show it
  visible ? gtk_widget_show_all(widget_) : gtk_widget_hide(widget_);
  return *this;
}
/// GTK takes the keyboard from whatever is disabled, for good. Somebody who presses a button that is disabled while it
/// works would have to look for it again.
El El::enabled(bool enabled) const {
  GtkWidget* focus = focusOf(widget_);
  if (!enabled && focus && (focus == widget_ || gtk_widget_is_ancestor(focus, widget_))) {
    g_object_set_data_full(as<GObject>(), "had-focus", new WidgetMark(focus),
                           [](gpointer data) { delete static_cast<WidgetMark*>(data); });
  }
  gtk_widget_set_sensitive(widget_, enabled);
  if (!enabled) return *this;
  auto* mark = static_cast<WidgetMark*>(g_object_get_data(as<GObject>(), "had-focus"));
  GtkWidget* before = mark ? mark->get() : nullptr;
  if (before && !focus && gtk_widget_get_mapped(before)) giveKeyboardBack(before);
  g_object_set_data(as<GObject>(), "had-focus", nullptr);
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
  if (gtk_widget_get_visible(widget_)) gtk_widget_show_all(child);
  return *this;
}
El El::add(const std::vector<El>& children) const {
  for (const El child : children) add(child);
  return *this;
}
El El::clear() const {
  gtk_container_foreach(as<GtkContainer>(), [](GtkWidget* child, gpointer) { gtk_widget_destroy(child); }, nullptr);
  return *this;
}
El El::text(const std::string& content) const {
  auto* words = GTK_LABEL(shown(widget_, GTK_TYPE_LABEL));
  // GTK limits the number of lines for each paragraph on its own, so all lines become one paragraph.
  const bool flows = !gtk_label_get_line_wrap(words) || gtk_label_get_lines(words) > 0;
  gtk_label_set_text(words, (flows ? inOneLine(content) : shortened(content)).c_str());
  return GTK_IS_BUTTON(widget_) ? label(content) : *this;
}
El El::centered() const {
  gtk_label_set_justify(as<GtkLabel>(), GTK_JUSTIFY_CENTER);
  gtk_label_set_xalign(as<GtkLabel>(), 0.5);
  return *this;
}
El El::icon(const std::string& name) const {
  gtk_image_set_from_icon_name(GTK_IMAGE(shown(widget_, GTK_TYPE_IMAGE)), ("qarn-" + name + "-symbolic").c_str(),
                               GTK_ICON_SIZE_BUTTON);
  return *this;
}

El El::id(const char* name) const {
  gtk_widget_set_name(widget_, name);
  return *this;
}
// Screen readers say again whatever is set again.
El El::label(const std::string& name) const {
  AtkObject* spoken = gtk_widget_get_accessible(widget_);
  if (g_strcmp0(spoken->name, name.c_str())) atk_object_set_name(spoken, name.c_str());
  return *this;
}
El El::description(const std::string& text) const {
  AtkObject* spoken = gtk_widget_get_accessible(widget_);
  if (g_strcmp0(spoken->description, text.c_str())) atk_object_set_description(spoken, text.c_str());
  return *this;
}
El El::role(AtkRole role) const {
  atk_object_set_role(gtk_widget_get_accessible(widget_), role);
  return *this;
}
El El::tooltip(const std::string& text) const {
  // Without another description, GTK takes the tooltip, and screen readers would say the name twice.
  const AtkObject* spoken = gtk_widget_get_accessible(widget_);
  if (!spoken->description && text == (spoken->name ?: "")) description("");
  if (!gtk_widget_get_has_tooltip(widget_)) keepTooltipFromFingers(widget_);
  gtk_widget_set_tooltip_text(widget_, shortened(text, kTooltip).c_str());
  return *this;
}

static void takeFocus(GtkWidget* widget) {
  g_signal_handlers_disconnect_by_func(widget, gpointer(takeFocus), nullptr);
  gtk_widget_get_can_focus(widget) ? gtk_widget_grab_focus(widget)
                                   : void(gtk_widget_child_focus(widget, GTK_DIR_TAB_FORWARD));
}
El El::focus() const {
  if (gtk_widget_get_mapped(widget_)) {
    takeFocus(widget_);
  } else {
    g_signal_connect(widget_, "map", G_CALLBACK(takeFocus), nullptr);
  }
  return *this;
}

WidgetMark::WidgetMark(GtkWidget* widget)
    : ref_(new GWeakRef, [](GWeakRef* ref) {
        g_weak_ref_clear(ref);
        delete ref;
      }) {
  g_weak_ref_init(ref_.get(), widget);
}
GtkWidget* WidgetMark::get() const {
  auto* widget = static_cast<GtkWidget*>(g_weak_ref_get(ref_.get()));
  if (widget) g_object_unref(widget);  // its container keeps it: all of this is on one thread
  return widget;
}

GtkWidget* focusOf(GtkWidget* anyWidgetInTheWindow) {
  GtkWidget* window = gtk_widget_get_toplevel(anyWidgetInTheWindow);
  return GTK_IS_WINDOW(window) ? gtk_window_get_focus(GTK_WINDOW(window)) : nullptr;
}

void giveKeyboard(GtkWidget* widget) {
  const gboolean byTab = gtk_widget_get_can_focus(widget);
  gtk_widget_set_can_focus(widget, TRUE);
  // A field keeps its cursor and selection. GTK would select all that was typed, for the next letter to replace it.
  GTK_IS_ENTRY(widget) ? gtk_entry_grab_focus_without_selecting(GTK_ENTRY(widget)) : gtk_widget_grab_focus(widget);
  gtk_widget_set_can_focus(widget, byTab);
}

void giveKeyboardBack(GtkWidget* widget) {
  const auto scrollToIt = [widget](bool on) {
    for (GtkWidget* at = widget; at; at = gtk_widget_get_parent(at)) {
      if (!GTK_IS_VIEWPORT(at)) continue;
      auto* area = GTK_SCROLLABLE(at);
      gtk_container_set_focus_hadjustment(GTK_CONTAINER(at), on ? gtk_scrollable_get_hadjustment(area) : nullptr);
      gtk_container_set_focus_vadjustment(GTK_CONTAINER(at), on ? gtk_scrollable_get_vadjustment(area) : nullptr);
    }
  };
  scrollToIt(false);
  giveKeyboard(widget);
  scrollToIt(true);
}

double textFactor() {
  int dpi = 0;  // times 1024; -1 if the desktop doesn't say
  g_object_get(gtk_settings_get_default(), "gtk-xft-dpi", &dpi, nullptr);
  return dpi > 0 ? dpi / 1024. / 96 : 1;
}

El column(int gap, const std::vector<El>& children) { return box(GTK_ORIENTATION_VERTICAL, gap, children); }
El row(int gap, const std::vector<El>& children) { return box(GTK_ORIENTATION_HORIZONTAL, gap, children); }
El spacer() { return El(gtk_box_new(GTK_ORIENTATION_HORIZONTAL, 0)).expand(true, true); }
El divider() { return El(gtk_separator_new(GTK_ORIENTATION_HORIZONTAL)).css("divider"); }
/// GTK scrolls to what gets the keyboard, but not to what had it before there was a layout. That goes to the middle:
/// at the lower edge it would seem to be the last.
static void showFocus(GtkWidget* content, GdkRectangle*, gpointer) {
  g_signal_handlers_disconnect_by_func(content, gpointer(showFocus), nullptr);
  auto* container = GTK_CONTAINER(content);
  GtkWidget* child = gtk_container_get_focus_child(container);
  if (!child) return;
  gtk_container_set_focus_child(container, child);
  GtkAdjustment* position = gtk_scrollable_get_vadjustment(GTK_SCROLLABLE(content));
  const double scrolled = gtk_adjustment_get_value(position);
  if (scrolled > 0) gtk_adjustment_set_value(position, scrolled + gtk_adjustment_get_page_size(position) / 2);
}
El scroll(El content) {
  const El area = gtk_scrolled_window_new(nullptr, nullptr);
  auto* window = area.as<GtkScrolledWindow>();
  gtk_scrolled_window_set_policy(window, GTK_POLICY_NEVER, GTK_POLICY_AUTOMATIC);
  // A stop for the keyboard only where there is something to scroll, and no control inside to go to.
  GtkAdjustment* adjustment = gtk_scrolled_window_get_vadjustment(window);
  on(adjustment, "changed", [area, adjustment] {
    gtk_widget_set_can_focus(area, gtk_adjustment_get_upper(adjustment) > gtk_adjustment_get_page_size(adjustment));
  });
  area.add(content);
  g_signal_connect_after(area.child(), "size-allocate", G_CALLBACK(showFocus), nullptr);
  return area.expand(true, true);
}

/// Shows a text that was cut off as a tooltip.
static gboolean showWholeText(GtkWidget* label, int, int, gboolean, GtkTooltip* tooltip, gpointer) {
  const bool isCut = pango_layout_is_ellipsized(gtk_label_get_layout(GTK_LABEL(label)));
  if (isCut) gtk_tooltip_set_text(tooltip, gtk_label_get_text(GTK_LABEL(label)));
  return isCut;
}
El text(const std::string& content, const char* classes) {
  GtkWidget* label = gtk_label_new(inOneLine(content).c_str());
  gtk_label_set_xalign(GTK_LABEL(label), 0);
  gtk_label_set_ellipsize(GTK_LABEL(label), PANGO_ELLIPSIZE_END);
  gtk_widget_set_has_tooltip(label, TRUE);
  keepTooltipFromFingers(label);
  g_signal_connect(label, "query-tooltip", G_CALLBACK(showWholeText), nullptr);
  return El(label).css(classes);
}
El icon(const std::string& name, int size) {
  const El image = El(gtk_image_new()).icon(name);
  gtk_image_set_pixel_size(image.as<GtkImage>(), size);
  return image;
}

El pressable(El content, const std::string& name, const char* classes, Action onClick) {
  const El button = GTK_WIDGET(g_object_new(ui_pressable_get_type(), nullptr));
  on(button, "clicked", std::move(onClick));
  return button.add(content).css(classes).label(name);
}
El setChecked(El pressable, bool on) {
  const bool was = gtk_widget_get_state_flags(pressable) & GTK_STATE_FLAG_CHECKED;
  on ? gtk_widget_set_state_flags(pressable, GTK_STATE_FLAG_CHECKED, FALSE)
     : gtk_widget_unset_state_flags(pressable, GTK_STATE_FLAG_CHECKED);
  AtkObject* accessible = gtk_widget_get_accessible(pressable);
  if (atk_object_get_role(accessible) == ATK_ROLE_PUSH_BUTTON) pressable.role(ATK_ROLE_TOGGLE_BUTTON);
  if (on != was) atk_object_notify_state_change(accessible, onState(accessible), on);
  return pressable;
}
El button(const std::string& caption, const char* classes, Action onClick) {
  return pressable(paragraph(caption).centered(), caption, classes, std::move(onClick))
      .css("button")
      .align(kFill, kCenter);
}
El toggle(GtkWidget* ofGtk) {
  gtk_widget_set_focus_on_click(ofGtk, FALSE);
  // Some hide the field that had the keyboard. Tab then goes on from here, and not from the top of the page.
  const auto wasSomewhere = std::make_shared<bool>(false);
  on(ofGtk, "pressed", [=] { *wasSomewhere = focusOf(ofGtk) != nullptr; });
  on(ofGtk, "clicked", [=] {
    if (*wasSomewhere && !focusOf(ofGtk)) gtk_widget_grab_focus(ofGtk);
  });
  return ofGtk;
}
El iconButton(const std::string& name, const std::string& tip, const char* classes, Action onClick, int size) {
  return pressable(icon(name, size), tip, classes, std::move(onClick))
      .css("icon-button")
      .tooltip(tip)
      .align(kCenter, kCenter);
}

}  // namespace ui
