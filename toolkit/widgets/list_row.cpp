/*
 * Defines the GTK widget types for a long list and its rows, with the accessibles through which
 * screen readers see them. The list keeps a RowSource as object data, and its focus handling,
 * child count and child lookup all go to that source, so rows without a widget still count. A
 * row's accessible reaches the same source through the row's parent widget. setRows() has to
 * attach the source first: until then the list acts as if it were empty and takes no focus.
 */
#include "toolkit/widgets/list_row.h"

#include <gtk/gtk-a11y.h>

#include <string>

#include "toolkit/widgets/component.h"

namespace ui {

namespace {

bool holdsKeyboard(GtkWidget* widget) {
  GtkWidget* focus = focusOf(widget);
  // False when the widget itself has the focus, since GTK doesn't count a widget as its own
  // ancestor. moveFocusInRow() relies on this to tell the row from what is in it.
  return focus && gtk_widget_is_ancestor(focus, widget);
}

/// The texts of a row in reading order. Controls are left out: they say their names when the user comes to them.
void readOut(GtkWidget* widget, std::string& said) {
  if (!gtk_widget_get_visible(widget)) return;
  const char* name = atk_object_get_name(gtk_widget_get_accessible(widget));
  // A name on a container stands for everything in it, so its children are not visited.
  if (name && *name) {
    said += (said.empty() ? "" : ", ") + std::string(name);
  } else if (GTK_IS_CONTAINER(widget)) {
    auto visit = +[](GtkWidget* child, gpointer all) {
      // Tested on children, not on the widget that readOut() was called with: a row whose content
      // is itself a button still gets that button's name.
      const bool control = GTK_IS_BUTTON(child) || GTK_IS_ENTRY(child) || GTK_IS_TEXT_VIEW(child);
      if (!control) readOut(child, *static_cast<std::string*>(all));
    };
    gtk_container_forall(GTK_CONTAINER(widget), visit, &said);
  }
}

struct Parts {
  int controls = 0, others = 0;
};
void count(GtkWidget* widget, gpointer parts) {
  // Buttons are tested before containers because a GtkButton is a container too: its inner label
  // would otherwise count among the others. Three buttons in a box give 3 and 0, and a text beside
  // them makes it 3 and 1.
  if (GTK_IS_BUTTON(widget)) {
    ++static_cast<Parts*>(parts)->controls;
  } else if (GTK_IS_CONTAINER(widget)) {
    gtk_container_forall(GTK_CONTAINER(widget), count, parts);
  } else {
    ++static_cast<Parts*>(parts)->others;
  }
}
/// As a line of emoji: the whole row would have no name.
bool hasOnlyControls(GtkWidget* content) {
  Parts parts;
  count(content, &parts);
  return parts.controls > 0 && parts.others == 0 && !atk_object_get_name(gtk_widget_get_accessible(content));
}

RowSource* rowsOf(GtkWidget* list) {
  return list ? static_cast<RowSource*>(g_object_get_data(G_OBJECT(list), "rows")) : nullptr;
}
// Null once the widget is gone, though a screen reader may still hold the accessible; the other
// overload passes that on.
RowSource* rowsOf(gpointer accessible) { return rowsOf(gtk_accessible_get_widget(GTK_ACCESSIBLE(accessible))); }

// The list for screen readers.
struct UiListAccessible {
  GtkContainerAccessible parent;
};
struct UiListAccessibleClass {
  GtkContainerAccessibleClass parent;
};
G_DEFINE_TYPE(UiListAccessible, ui_list_accessible, GTK_TYPE_CONTAINER_ACCESSIBLE)
void ui_list_accessible_init(UiListAccessible*) {}
void ui_list_accessible_class_init(UiListAccessibleClass* type) {
  auto* object = ATK_OBJECT_CLASS(type);
  object->initialize = [](AtkObject* list, gpointer widget) {
    ATK_OBJECT_CLASS(ui_list_accessible_parent_class)->initialize(list, widget);
    list->role = ATK_ROLE_LIST;
  };
  object->get_n_children = [](AtkObject* list) {
    const RowSource* rows = rowsOf(list);
    return rows ? rows->count() : 0;
  };
  object->ref_child = [](AtkObject* list, int index) -> AtkObject* {
    RowSource* rows = rowsOf(list);
    // The range is checked here because rowAt() takes the index as it is.
    if (!rows || index < 0 || index >= rows->count()) return nullptr;
    // The caller of ref_child gets a reference of its own, while GTK keeps the one behind
    // gtk_widget_get_accessible(). rowAt() may build the row first.
    return ATK_OBJECT(g_object_ref(gtk_widget_get_accessible(rows->rowAt(index))));
  };
  object->ref_state_set = [](AtkObject* list) {
    AtkStateSet* states = ATK_OBJECT_CLASS(ui_list_accessible_parent_class)->ref_state_set(list);
    atk_state_set_add_state(states, ATK_STATE_MANAGES_DESCENDANTS);  // or all rows would be asked for at once
    return states;
  };
}

// A row for screen readers.
struct UiListRowAccessible {
  GtkContainerAccessible parent;
};
struct UiListRowAccessibleClass {
  GtkContainerAccessibleClass parent;
};
G_DEFINE_TYPE(UiListRowAccessible, ui_list_row_accessible, GTK_TYPE_CONTAINER_ACCESSIBLE)
void ui_list_row_accessible_init(UiListRowAccessible*) {}
void ui_list_row_accessible_class_init(UiListRowAccessibleClass* type) {
  auto* object = ATK_OBJECT_CLASS(type);
  object->initialize = [](AtkObject* row, gpointer widget) {
    ATK_OBJECT_CLASS(ui_list_row_accessible_parent_class)->initialize(row, widget);
    row->role = ATK_ROLE_LIST_ITEM;
  };
  object->get_name = [](AtkObject* row) -> const char* {
    GtkWidget* widget = gtk_accessible_get_widget(GTK_ACCESSIBLE(row));
    if (!widget) return nullptr;
    std::string said;
    gtk_container_forall(
        GTK_CONTAINER(widget),
        [](GtkWidget* content, gpointer all) { readOut(content, *static_cast<std::string*>(all)); }, &said);
    // ATK callers don't free the name, so it has to outlive this call. The accessible keeps it
    // until the next call replaces it.
    g_object_set_data_full(G_OBJECT(row), "said", g_strdup(said.c_str()), g_free);
    return static_cast<const char*>(g_object_get_data(G_OBJECT(row), "said"));
  };
  object->get_index_in_parent = [](AtkObject* row) {
    GtkWidget* widget = gtk_accessible_get_widget(GTK_ACCESSIBLE(row));
    const RowSource* rows = widget ? rowsOf(gtk_widget_get_parent(widget)) : nullptr;
    // The place among all items, not among the widgets built so far, so it agrees with the index
    // that ref_child takes.
    return rows ? rows->indexOf(widget) : -1;
  };
  object->get_attributes = [](AtkObject* row) -> AtkAttributeSet* {
    AtkAttributeSet* all = ATK_OBJECT_CLASS(ui_list_row_accessible_parent_class)->get_attributes(row);
    GtkWidget* widget = gtk_accessible_get_widget(GTK_ACCESSIBLE(row));
    const RowSource* rows = widget ? rowsOf(gtk_widget_get_parent(widget)) : nullptr;
    // Name, value and attribute are allocated one by one because the caller frees the whole set.
    // Prepending changes the head of the list, hence the capture by reference.
    const auto add = [&all](const char* name, int value) {
      auto* attribute = g_new(AtkAttribute, 1);
      *attribute = {g_strdup(name), g_strdup_printf("%d", value)};
      all = g_slist_prepend(all, attribute);
    };
    // Positions count from 1: the first of 40 rows says 1 and 40.
    if (rows) add("posinset", rows->indexOf(widget) + 1), add("setsize", rows->count());
    return all;
  };
}

// The row itself.
struct UiListRow {
  GtkBox parent;
  // Set by listRow(); moveFocusInRow() passes the focus on to it without a check.
  GtkWidget* content;
};
struct UiListRowClass {
  GtkBoxClass parent;
};
G_DEFINE_TYPE(UiListRow, ui_list_row, GTK_TYPE_BOX)
void ui_list_row_init(UiListRow* row) { gtk_orientable_set_orientation(GTK_ORIENTABLE(row), GTK_ORIENTATION_VERTICAL); }

/// The row comes first, then its controls; backwards the other way round.
gboolean moveFocusInRow(GtkWidget* row, GtkDirectionType direction) {
  if (!gtk_widget_get_can_focus(row)) return GTK_WIDGET_CLASS(ui_list_row_parent_class)->focus(row, direction);
  const bool back = direction == GTK_DIR_TAB_BACKWARD, onRow = gtk_widget_is_focus(row), inside = holdsKeyboard(row);
  // Whether to try the controls before the row. Coming in forwards skips them and ends at the grab
  // below; coming in backwards tries them first. From the row itself, forwards enters them and
  // backwards leaves.
  const bool look = onRow ? !back : inside || back;
  if (look && gtk_widget_child_focus(reinterpret_cast<UiListRow*>(row)->content, direction)) return TRUE;
  // Nothing is left in this direction, so GTK moves on. Going backwards from the first control
  // gets past this and lands on the row.
  if (onRow || (inside && !back)) return FALSE;
  gtk_widget_grab_focus(row);
  return TRUE;
}

void ui_list_row_class_init(UiListRowClass* type) {
  auto* widget = GTK_WIDGET_CLASS(type);
  widget->focus = moveFocusInRow;
  widget->draw = [](GtkWidget* row, cairo_t* cr) -> gboolean {
    // The content is drawn first, so that the focus ring lies on top of it.
    GTK_WIDGET_CLASS(ui_list_row_parent_class)->draw(row, cr);
    if (gtk_widget_has_visible_focus(row)) {
      gtk_render_focus(gtk_widget_get_style_context(row), cr, 0, 0, gtk_widget_get_allocated_width(row),
                       gtk_widget_get_allocated_height(row));
    }
    return FALSE;
  };
  gtk_widget_class_set_accessible_type(widget, ui_list_row_accessible_get_type());
  gtk_widget_class_set_css_name(widget, "listrow");
}

void initListClass(gpointer type, gpointer) {
  auto* widget = GTK_WIDGET_CLASS(type);
  widget->focus = [](GtkWidget* list, GtkDirectionType direction) -> gboolean {
    RowSource* rows = rowsOf(list);
    return rows && rows->moveFocus(direction);
  };
  gtk_widget_class_set_accessible_type(widget, ui_list_accessible_get_type());
  gtk_widget_class_set_css_name(widget, "longlist");
}

}  // namespace

GType listType() {
  // Registered once, at the first call, as a type name can't be registered twice. The sizes come
  // from Custom's type because this one adds a class initializer but no fields.
  static const GType type = [] {
    GTypeQuery custom;
    g_type_query(Custom::type(), &custom);
    return g_type_register_static_simple(Custom::type(), "UiLongList", custom.class_size, initListClass,
                                         custom.instance_size, nullptr, GTypeFlags(0));
  }();
  return type;
}
// No destroy function is given, so the list doesn't own the source, which must live as long as the
// list may ask it.
void setRows(El list, RowSource* rows) { g_object_set_data(list.as<GObject>(), "rows", rows); }

El listRow(El content) {
  const El row = GTK_WIDGET(g_object_new(ui_list_row_get_type(), nullptr));
  row.as<UiListRow>()->content = content;
  // Keeps one item from being two stops: a text makes the row focusable, a focusable button as
  // content takes the keyboard itself, and a box of nothing but unnamed buttons leaves it to them.
  gtk_widget_set_can_focus(row, !gtk_widget_get_can_focus(content) && !hasOnlyControls(content));
  return row.add(content);
}

}  // namespace ui
