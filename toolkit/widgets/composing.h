// Who writes Hindi, Korean or Chinese composes each word. Until it ends it stands in the field, but is no part of the
// field's text.
#pragma once

#include <gtk/gtk.h>

namespace ui {

/// To be called once: follows all text fields from then on.
void followComposing();
/// Whether a word is being composed in this field. Each change of that is told by its signal "preedit-changed".
bool isComposing(GtkWidget* field);
/// Makes what is being composed in this window a part of the text, as if its field had lost the keyboard. False if the
/// input method takes a moment for that: then the button is pressed once more when the word is there.
bool endWord(GtkWidget* pressed);
/// For a button that has nothing to do with what is typed, such as that of the microphone. A Chinese word that is ended
/// too early stays half-written.
void leavesWord(GtkWidget* button);
/// Destroys a row of a list. The list may go by what is typed, and a press on this very row may have ended a word that
/// takes it out of the list. The press still counts: then the row goes a moment later.
void removeRow(GtkWidget* row);

}  // namespace ui
