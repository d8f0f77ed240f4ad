// Rows that follow a list.
#pragma once

#include <algorithm>
#include <functional>
#include <vector>

#include "toolkit/widgets/composing.h"
#include "toolkit/widgets/element.h"

namespace ui {

/// Keeps the children of a row or column in line with a list, in its order. The widget of an item stays, with focus and
/// scroll position, for as long as the item is equal; a changed item gets a new widget.
///
///   watch(root(), contacts, [this](const Contacts& contacts) {
///     showItems(list_, contacts.people, &Person::id, [](const Person& p) { return
///     make<PersonRow>(p); });
///   });
template <class Item, class Key, class Build>
void showItems(El box, const std::vector<Item>& items, Key key, Build build) {
  struct Shown {
    Item item;
    GtkWidget* widget;
  };
  using List = std::vector<Shown>;
  auto* shown = static_cast<List*>(g_object_get_data(box.as<GObject>(), "items"));
  if (!shown) {
    shown = new List;
    g_object_set_data_full(box.as<GObject>(), "items", shown, [](gpointer list) { delete static_cast<List*>(list); });
  }
  List before = std::exchange(*shown, {});
  auto next = before.begin();  // as a rule the order is the same
  for (const Item& item : items) {
    const auto same = [&](const Shown& old) {
      return old.widget && std::invoke(key, old.item) == std::invoke(key, item);
    };
    auto old = next != before.end() && same(*next) ? next : std::find_if(before.begin(), before.end(), same);
    GtkWidget* widget = old == before.end() ? nullptr : std::exchange(old->widget, nullptr);
    if (old != before.end()) next = old + 1;

    bool focused = false;
    if (widget && !(old->item == item)) {
      focused = gtk_container_get_focus_child(box.as<GtkContainer>()) == widget;
      removeRow(std::exchange(widget, nullptr));
    }
    if (!widget) {
      const El fresh = build(item);
      box.add(widget = fresh);
      if (focused) fresh.focus();
    }
    gtk_box_reorder_child(box.as<GtkBox>(), widget, int(shown->size()));
    shown->push_back({item, widget});
  }
  for (const Shown& gone : before) {
    if (gone.widget) removeRow(gone.widget);
  }
}

}  // namespace ui
