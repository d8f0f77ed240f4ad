// How GTK's keyboard handling and screen readers see a long list and its rows.
#pragma once

#include "toolkit/widgets/element.h"

namespace ui {

/// Rows that need not exist until somebody asks for them.
class RowSource {
 public:
  virtual int count() const = 0;
  virtual int indexOf(GtkWidget* inside) const = 0;  // of the row that holds the widget; -1 if none does
  virtual GtkWidget* rowAt(int index) = 0;
  virtual bool moveFocus(GtkDirectionType direction) = 0;  // false: the keyboard leaves the list

 protected:
  ~RowSource() = default;
};

/// The type for a Custom whose children are the rows of a source.
GType listType();
void setRows(El list, RowSource* rows);

/// One row: a stop for the keyboard, unless its content is a control itself.
El listRow(El content);

}  // namespace ui
