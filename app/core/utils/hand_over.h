// What goes between the client and the desktop: addresses to open, texts to keep, and the user's files.
#pragma once

#include <gtk/gtk.h>

#include <string>
#include <vector>

#include "toolkit/async/task.h"

namespace app {

/// Opens a web or mail address in the user's own program for it. False when there is none, or the
/// address is of another kind: links come from other people, and must not start anything else.
///
/// The program comes to the front unless the user has gone on to something else since the press that asked for it. So
/// whoever has to wait for the address takes the press's time before.
Task<bool> openExternally(std::string address, guint32 pressedAt = gtk_get_current_event_time());

/// Lets the user choose a picture or a film on this computer. Its path; empty when the user cancels.
Task<std::string> choosePicture();
Task<std::string> chooseFilm();

/// The same for several files of any kind, or only pictures.
Task<std::vector<std::string>> chooseFiles(bool onlyPictures);

/// Whether the user is being asked for a file or a place: the window waits for the answer, and must stay as it is.
bool isChoosingFile();

/// A title as the name of a file: whatever could mean something to a file system becomes "_".
std::string safeFileName(const std::string& title);

/// Lets the user choose where to save a file of this name. Its path; empty when the user cancels.
Task<std::string> chooseWhereToSave(std::string fileName);

/// Lets the user choose where to save a text. False when the user cancels; throws when it cannot be
/// written.
Task<bool> exportTextFile(std::string fileName, std::string text);

}  // namespace app
