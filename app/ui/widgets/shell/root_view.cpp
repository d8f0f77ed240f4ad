#include "ui/widgets/shell/root_view.h"

#include "ui/pages.h"
#include "ui/widgets/shell/home_shell.h"

namespace app {

constexpr int kShell = 0;  // pages have ids from 1 on

RootView::RootView() {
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

static GtkWidget* findById(GtkWidget* from, const std::string& id) {
  if (gtk_widget_get_name(from) == id) return from;
  std::pair<const std::string&, GtkWidget*> search{id, nullptr};
  const auto visit = [](GtkWidget* child, gpointer data) {
    auto& [id, found] = *static_cast<std::pair<const std::string&, GtkWidget*>*>(data);
    if (!found) found = findById(child, id);
  };
  if (GTK_IS_CONTAINER(from)) gtk_container_forall(GTK_CONTAINER(from), visit, &search);
  return search.second;
}

void RootView::rebuild() {
  const std::string focused = focusedId(root());
  clear();
  showPage(router_->state());
  const ui::El control = focused.empty() ? nullptr : findById(root(), focused);
  if (control) control.focus();
}

}  // namespace app
