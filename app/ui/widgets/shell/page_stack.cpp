#include "ui/widgets/shell/page_stack.h"

namespace app {

namespace {

/// The page's first headline; pages that lie in another one have their own.
std::string headlineOf(GtkWidget* widget) {
  if (gtk_style_context_has_class(gtk_widget_get_style_context(widget), "headline")) {
    return gtk_label_get_text(GTK_LABEL(widget));
  }
  std::string headline;
  if (!GTK_IS_CONTAINER(widget) || GTK_IS_STACK(widget)) return headline;
  GList* children = gtk_container_get_children(GTK_CONTAINER(widget));
  for (GList* child = children; child && headline.empty(); child = child->next) {
    headline = headlineOf(GTK_WIDGET(child->data));
  }
  g_list_free(children);
  return headline;
}

}  // namespace

PageStack::PageStack() {
  const ui::El stack = gtk_stack_new();
  gtk_stack_set_transition_type(stack.as<GtkStack>(), GTK_STACK_TRANSITION_TYPE_CROSSFADE);
  gtk_stack_set_transition_duration(stack.as<GtkStack>(), guint(ui::kTransition.count()));
  gtk_stack_set_homogeneous(stack.as<GtkStack>(), FALSE);
  setRoot(stack.expand(true, true));
  ui::on(stack, "notify::transition-running", [this] { removeClosed(); });
}

void PageStack::show(int id, std::set<int> open, const std::function<ui::El()>& build) {
  open_ = std::move(open);  // first: whatever is not open ends as soon as the pages begin to fade
  auto* stack = root().as<GtkStack>();
  const std::string name = std::to_string(id);
  GtkWidget* page = gtk_stack_get_child_by_name(stack, name.c_str());
  if (!page) {
    // Events that a page doesn't take must not reach the one that fades out under it.
    page = gtk_event_box_new();
    gtk_event_box_set_visible_window(GTK_EVENT_BOX(page), FALSE);
    gtk_container_add(GTK_CONTAINER(page), build());
    // Screen readers say where the keyboard has come to. By then the page has its headline, even if it
    // had to load something first.
    const ui::El named = ui::El(page).role(ATK_ROLE_PANEL);
    ui::on(page, "set-focus-child", [named] { named.label(headlineOf(named)); });
    gtk_widget_show_all(page);
    gtk_stack_add_named(stack, page, name.c_str());
  }
  // GTK moves the keyboard on from where a new page has just put it.
  ui::WidgetMark asked;  // it may be in a menu that goes with the former page
  auto note = +[](GtkWidget* shown, ui::WidgetMark* focus) { *focus = ui::focusOf(shown); };
  const gulong mapped = g_signal_connect(page, "map", G_CALLBACK(note), &asked);
  gtk_stack_set_visible_child(stack, page);
  g_signal_handler_disconnect(page, mapped);
  GtkWidget* focus = asked.get();
  if (focus && gtk_widget_is_ancestor(focus, page)) ui::giveKeyboard(focus);
  removeClosed();
}

void PageStack::clear() { root().clear(); }

void PageStack::removeClosed() {
  const bool fading = gtk_stack_get_transition_running(root().as<GtkStack>());
  GList* pages = gtk_container_get_children(root().as<GtkContainer>());
  for (GList* page = pages; page; page = page->next) {
    char* name = nullptr;
    gtk_container_child_get(root().as<GtkContainer>(), GTK_WIDGET(page->data), "name", &name, nullptr);
    const bool closed = !open_.contains(std::stoi(name));
    if (closed) fading ? retire(GTK_WIDGET(page->data)) : gtk_widget_destroy(GTK_WIDGET(page->data));
    g_free(name);
  }
  g_list_free(pages);
}

}  // namespace app
