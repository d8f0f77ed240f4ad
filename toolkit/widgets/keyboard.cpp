#include "toolkit/widgets/keyboard.h"

#include <algorithm>
#include <ranges>

#include "toolkit/widgets/find.h"
#include "toolkit/widgets/layers.h"

namespace ui {

static std::vector<WidgetMark> former;  // widgets that had the keyboard, the latest last
static WidgetMark latest;               // the latest button that took it

void buttonTakesKeyboard(GtkWidget* button) {
  latest = button;
  GtkWidget* const holder = focusOf(button);
  if (!holder || holder == button) return;
  std::erase_if(former, [=](const WidgetMark& one) { return !one.get() || one.get() == holder; });
  former.emplace_back(holder);
}

GtkWidget* formerKeyboard(GtkWidget* page) {
  for (const WidgetMark& one : former | std::views::reverse) {
    GtkWidget* const holder = one.get();
    const bool isThere = holder && gtk_widget_get_mapped(holder) && gtk_widget_is_sensitive(holder);
    if (isThere && (holder == page || gtk_widget_is_ancestor(holder, page))) return holder;
  }
  return nullptr;
}

/// Whether it is on a page that another one has taken the place of. It may still be seen while that one fades in.
static bool isOnFormerPage(GtkWidget* widget) {
  GtkWidget* const parent = gtk_widget_get_parent(widget);
  if (!parent) return false;
  return (GTK_IS_STACK(parent) && gtk_stack_get_visible_child(GTK_STACK(parent)) != widget) || isOnFormerPage(parent);
}

/// Waits until everything that disappears together with the button is gone. If none of the widgets that had the
/// keyboard is left, the nearest container gets it: Escape then still works there, and Tab goes on from there.
static app::Task<void> passOn(std::vector<WidgetMark> around) {
  co_await app::sleepFor(0ms);
  const auto isLeft = [](const WidgetMark& one) { return one.get() && gtk_widget_get_mapped(one.get()); };
  const auto place = std::ranges::find_if(around, isLeft);
  if (place == around.end() || focusOf(place->get()) || isOnFormerPage(place->get())) co_return;
  GtkWidget* const holder = formerKeyboard(pageOf(place->get()));
  giveKeyboardBack(holder ? holder : place->get());
}

void pressedButtonGoes(GtkWidget* button) {
  if (latest.get() != button || focusOf(button)) return;
  std::vector<WidgetMark> around;
  for (GtkWidget *at = button, *const page = pageOf(button); at != page; at = gtk_widget_get_parent(at))
    around.emplace_back(gtk_widget_get_parent(at));
  app::spawn(passOn(std::move(around)));
}

void changeRows(El rows, const std::function<void()>& change) {
  g_object_set_data(rows.as<GObject>(), kRowsGo, rows);
  keepKeyboard(rows, change);
}

void keepKeyboard(El rows, const std::function<void()>& change) {
  GtkWidget *row = gtk_container_get_focus_child(rows.as<GtkContainer>()), *focus = focusOf(rows);
  if (!row || !focus || !gtk_widget_is_ancestor(focus, row)) return change();
  const std::string control = gtk_widget_get_name(focus);
  GList* before = gtk_container_get_children(rows.as<GtkContainer>());
  const int place = g_list_index(before, row);
  g_list_free(before);
  change();
  if (focusOf(rows)) return;

  GList* after = gtk_container_get_children(rows.as<GtkContainer>());
  GList* there = after ? g_list_nth(after, std::min<guint>(place, g_list_length(after) - 1)) : nullptr;
  GtkWidget* next = there ? findById(GTK_WIDGET(there->data), control) : nullptr;
  g_list_free(after);
  if (next) return gtk_widget_grab_focus(next);
  GtkWidget* around = rows;
  while (!gtk_widget_get_mapped(around) && gtk_widget_get_parent(around)) around = gtk_widget_get_parent(around);
  giveKeyboard(around);
}

}  // namespace ui
