// What an entry takes of the text that is typed, pasted or set.
#pragma once

#include <gtk/gtk.h>

namespace ui {

/// Joins several lines into one, and takes at most `maxLength` characters (0: more than any real line has). Every
/// TextField begins like this.
void takeOneLine(GtkEntry* entry, int maxLength);
/// Takes everything, also line breaks: for a list whose entries they may separate.
void takeLists(GtkEntry* entry);

}  // namespace ui
