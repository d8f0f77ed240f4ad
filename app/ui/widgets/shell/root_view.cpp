#include "ui/widgets/shell/root_view.h"

#include "toolkit/widgets/find.h"
#include "ui/pages.h"
#include "ui/widgets/shell/home_shell.h"

namespace app {

constexpr int kShell = 0;  // pages have ids from 1 on

/// The colour behind a page, whichever of its widgets has it.
static std::optional<GdkRGBA> backgroundOf(GtkWidget* widget) {
  GtkStyleContext* const style = gtk_widget_get_style_context(widget);
  GdkRGBA* colour = nullptr;
  gtk_style_context_get(style, gtk_style_context_get_state(style), "background-color", &colour, nullptr);
  std::optional found = *colour;
  gdk_rgba_free(colour);
  if (found->alpha == 1) return found;
  found.reset();
  if (!GTK_IS_CONTAINER(widget)) return found;
  GList* children = gtk_container_get_children(GTK_CONTAINER(widget));
  for (GList* child = children; child && !found; child = child->next) found = backgroundOf(GTK_WIDGET(child->data));
  g_list_free(children);
  return found;
}

/// While a window grows, this is seen at its edge until the page is drawn there. Where the client draws its title bar,
/// it draws the window's shadow, too, and must leave the rest of the edge to what lies behind.
static void fillWindowBehind(GtkWidget* pages) {
  GtkWidget* const whole = gtk_widget_get_toplevel(pages);
  if (gtk_window_get_titlebar(GTK_WINDOW(whole))) return;
  GdkWindow* const window = gtk_widget_get_window(whole);
  GtkWidget* const page = gtk_stack_get_visible_child(GTK_STACK(pages));
  const auto colour = page ? backgroundOf(page) : std::nullopt;
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wdeprecated-declarations"  // nothing else tells the X server this colour
  if (window && colour) gdk_window_set_background_rgba(window, &*colour);
#pragma clang diagnostic pop
}

RootView::RootView() {
  ui::on(root(), "size-allocate", [pages = root()] { fillWindowBehind(pages); });
  ui::watch(root(), router_, [this](const Navigation& pages) { showPage(pages); });
}

void RootView::showPage(const Navigation& pages) {
  std::set<int> open;
  if (pages.branch) open.insert(kShell);
  for (const OpenPage& page : pages.stack) open.insert(page.id);
  const bool shell = pages.stack.empty();
  show(shell ? kShell : pages.top().id, open, [&] { return shell ? ui::make<HomeShell>() : buildPage(pages.top()); });
}

/// The id of the control that has the keyboard, or of what it belongs to.
static std::string focusedId(GtkWidget* pages) {
  GtkWidget* at = ui::focusOf(pages);
  while (at && std::string_view(gtk_widget_get_name(at)) == G_OBJECT_TYPE_NAME(at)) at = gtk_widget_get_parent(at);
  return at ? gtk_widget_get_name(at) : "";
}

void RootView::rebuild() {
  const std::string focused = focusedId(root());
  clear();
  showPage(router_->state());
  const ui::El control = focused.empty() ? nullptr : ui::findById(root(), focused);
  if (control) control.focus();
}

}  // namespace app
