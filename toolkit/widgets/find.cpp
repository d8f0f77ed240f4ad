#include "toolkit/widgets/find.h"

#include <utility>

namespace ui {

GtkWidget* findById(GtkWidget* from, const std::string& id) {
  if (!gtk_widget_get_mapped(from)) return nullptr;
  if (gtk_widget_get_name(from) == id) return from;
  std::pair<const std::string&, GtkWidget*> search{id, nullptr};
  const auto visit = [](GtkWidget* child, gpointer data) {
    auto& [id, found] = *static_cast<std::pair<const std::string&, GtkWidget*>*>(data);
    if (!found) found = findById(child, id);
  };
  if (GTK_IS_CONTAINER(from)) gtk_container_forall(GTK_CONTAINER(from), visit, &search);
  return search.second;
}

}  // namespace ui
