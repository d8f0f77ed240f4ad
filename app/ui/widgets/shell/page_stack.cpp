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
  const bool isNew = !page;
  if (isNew) {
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
  // The keyboard comes along. GTK would take it from where a new page has just put it, and scroll a page that was left
  // to what had it there.
  GtkWidget* const focus = ui::focusOf(page);
  const bool comesAlong = focus && !gtk_widget_is_ancestor(focus, page) && gtk_widget_is_ancestor(focus, root());
  if (comesAlong) {
    left_[std::stoi(gtk_stack_get_visible_child_name(stack))] = focus;
    gtk_window_set_focus(GTK_WINDOW(gtk_widget_get_toplevel(page)), nullptr);
  }
  gtk_stack_set_visible_child(stack, page);
  if (comesAlong && !ui::focusOf(page)) {
    GtkWidget* const before = left_[id].get();
    isNew ? void(gtk_widget_child_focus(page, GTK_DIR_TAB_FORWARD)) : ui::giveKeyboardBack(before ? before : page);
  }
  std::erase_if(left_, [this](const auto& page) { return !open_.contains(page.first); });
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
