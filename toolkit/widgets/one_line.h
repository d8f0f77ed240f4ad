// What an entry takes of the text that is typed, pasted or set.
#pragma once

#include <gtk/gtk.h>

namespace ui {

/// Lines as one, and so many characters; 0: more than an honest line has. Every TextField begins like this.
void takeOneLine(GtkEntry* entry, int maxLength);
/// Everything: for a list, whose entries line breaks may part.
void takeLists(GtkEntry* entry);

}  // namespace ui
