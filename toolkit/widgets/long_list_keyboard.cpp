// How the keyboard and screen readers get to the rows of a long list.
#include <algorithm>

#include "toolkit/widgets/long_list.h"

namespace ui {

int LongList::indexOf(GtkWidget* inside) const {
  while (inside && gtk_widget_get_parent(inside) != root()) inside = gtk_widget_get_parent(inside);
  if (!inside) return -1;
  const auto row = std::ranges::find_if(rows_, [=](const Row& one) { return one.widget == inside; });
  return row == rows_.end() ? -1 : int(row - rows_.begin());
}

GtkWidget* LongList::rowAt(int index) {
  constexpr std::size_t kMost = 20;
  readOut_.push_back(rows_[std::size_t(index)].id);
  if (readOut_.size() > kMost) readOut_.pop_front();
  built(index);
  if (area_.width > 0) place();
  return rows_[std::size_t(index)].widget;
}

/// Keeps GTK from scrolling to the row, as it would also do for a row that was only built anew. The list itself scrolls
/// where it should.
void LongList::takeKeyboard(int index) {
  const El row = built(index);
  GtkWidget* viewport = gtk_widget_get_ancestor(root(), GTK_TYPE_VIEWPORT);
  GtkAdjustment* scroller = viewport ? gtk_container_get_focus_vadjustment(GTK_CONTAINER(viewport)) : nullptr;
  if (scroller) {
    g_object_ref(scroller);
    gtk_container_set_focus_vadjustment(GTK_CONTAINER(viewport), nullptr);
  }
  gtk_widget_get_can_focus(row) ? gtk_widget_grab_focus(row) : void(gtk_widget_child_focus(row, GTK_DIR_DOWN));
  if (scroller) {
    gtk_container_set_focus_vadjustment(GTK_CONTAINER(viewport), scroller);
    g_object_unref(scroller);
  }
}

void LongList::focusRow(int index) {
  bringIntoView(index);
  // Of several controls, GTK takes the one below or above the last one, once it knows where they are.
  if (!gtk_widget_get_can_focus(built(index))) place();
  takeKeyboard(index);
}

bool LongList::moveFocus(GtkDirectionType direction) {
  if (rows_.empty()) return false;
  GtkWidget* focus = focusOf(root());
  const int row = focus ? indexOf(focus) : -1;
  const int step = direction == GTK_DIR_DOWN ? 1 : direction == GTK_DIR_UP ? -1 : 0;
  if (row >= 0) {
    if (!step && gtk_widget_child_focus(rows_[std::size_t(row)].widget, direction)) return true;
    if (step && row + step >= 0 && row + step < count()) return focusRow(row + step), true;
    left_ = rows_[std::size_t(row)].id;
    return false;
  }
  // Back to the row where the keyboard was if it is still visible, else to the newest visible one.
  const View seen = view();
  const int first = at(seen.top), last = at(seen.bottom() - 1);
  int entry = opens_ == Opens::atEnd ? last : first;
  for (int i = first; i <= last; ++i) {
    if (rows_[std::size_t(i)].id == left_) entry = i;
  }
  bringIntoView(entry);
  return gtk_widget_child_focus(built(entry), direction);
}

bool LongList::handleKey(const GdkEventKey& key) {
  GtkWidget* focus = focusOf(root());
  const int row = focus ? indexOf(focus) : -1;
  if (row < 0 || key.state & gtk_accelerator_get_default_mod_mask()) return false;
  const bool keypad = key.keyval >= GDK_KEY_KP_Home && key.keyval <= GDK_KEY_KP_End;
  const guint pressed = keypad ? key.keyval - GDK_KEY_KP_Home + GDK_KEY_Home : key.keyval;

  const View seen = view();
  const int top = start_ + tops_[std::size_t(row)], bottom = start_ + tops_[std::size_t(row) + 1];
  const int page = seen.height * 9 / 10;
  int to = row;
  if (pressed == GDK_KEY_Home) to = 0;
  if (pressed == GDK_KEY_End) to = count() - 1;
  if (pressed == GDK_KEY_Up) to = row - 1;
  if (pressed == GDK_KEY_Down) to = row + 1;
  if (pressed == GDK_KEY_Page_Up) to = std::min(row - 1, at(top - page));
  if (pressed == GDK_KEY_Page_Down) to = std::max(row + 1, at(top + page));
  if (to == row) return false;

  // A row that is taller than the window is read to its end first.
  const int hidden = to > row ? bottom - seen.bottom() : seen.top - top;
  if (bottom - top > seen.height && hidden > 0 && hidden < bottom - top) {
    gtk_adjustment_set_value(scroller_, value_ + (to > row ? 1 : -1) * std::min(hidden, page));
    return true;
  }
  to = std::clamp(to, 0, count() - 1);
  if (to == row) return false;  // on to what stands above or below the list
  focusRow(to);
  return true;
}

}  // namespace ui
