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

void RootView::rebuild() {
  clear();
  showPage(router_->state());
}

}  // namespace app
