/*
 * Searches a widget tree depth first, with the internal children that gtk_container_forall() also
 * visits, for a shown widget or for typed text.
 */
#include "toolkit/widgets/find.h"

#include <utility>

namespace ui {

GtkWidget* findShown(GtkWidget* from, const std::function<bool(GtkWidget*)>& is) {
  if (!gtk_widget_get_mapped(from)) return nullptr;
  // Checked before the children, so nothing inside a closing widget is found either.
  if (gtk_style_context_has_class(gtk_widget_get_style_context(from), "closing")) return nullptr;
  if (is(from)) return from;
  std::pair<decltype(is), GtkWidget*> search{is, nullptr};
  const auto visit = [](GtkWidget* child, gpointer data) {
    auto& [isMeant, found] = *static_cast<decltype(search)*>(data);
    // The walk can't be stopped, so the remaining children are merely skipped once there is a
    // result.
    if (!found) found = findShown(child, isMeant);
  };
  if (GTK_IS_CONTAINER(from)) gtk_container_forall(GTK_CONTAINER(from), visit, &search);
  return search.second;
}

GtkWidget* findById(GtkWidget* from, const std::string& id) {
  return findShown(from, [&](GtkWidget* widget) { return gtk_widget_get_name(widget) == id; });
}

bool holdsTypedText(GtkWidget* widget) {
  if (GTK_IS_ENTRY(widget)) return gtk_entry_get_text_length(GTK_ENTRY(widget)) > 0;
  // A read-only text view doesn't count, whatever it holds, since its text isn't the user's.
  if (GTK_IS_TEXT_VIEW(widget))
    return gtk_text_view_get_editable(GTK_TEXT_VIEW(widget)) &&
           gtk_text_buffer_get_char_count(gtk_text_view_get_buffer(GTK_TEXT_VIEW(widget))) > 0;
  bool holds = false;
  const auto visit = +[](GtkWidget* child, gpointer found) {
    *static_cast<bool*>(found) = *static_cast<bool*>(found) || holdsTypedText(child);
  };
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), visit, &holds);
  return holds;
}

}  // namespace ui
