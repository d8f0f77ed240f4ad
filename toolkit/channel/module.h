// How the host program runs the application module. The module is a shared library that exports
// its entry under the name kModuleEntry; the host calls it on the main loop that both share.
#pragma once

#include <gtk/gtk.h>

#include <memory>
#include <string>
#include <vector>

#include "toolkit/channel/messenger.h"

namespace app {

/// What the module gets: an empty window that is not yet visible, the method channels to the
/// host's services, and the command line without the program's name.
struct ModuleHost {
  GtkWindow* window = nullptr;
  std::shared_ptr<Messenger> messenger;
  std::vector<std::string> arguments;
};

struct ModuleEntry {
  /// Called once, before the first window exists: GTK would restyle an open window for each sheet of the theme.
  void (*setUp)();
  /// Ends when the first page is ready to be seen; the host then shows the window. An exception means
  /// that the module cannot run: the host tells the user why and ends the program.
  Task<void> (*start)(ModuleHost host);
};
inline constexpr const char* kModuleEntry = "module_entry";

/// The module answers on this channel. The method "open" carries the arguments of a later start of the program, as a
/// list of texts.
inline constexpr const char* kLaunchChannel = "zunaro/launch";

/// The module answers on this channel, too. The method "ended" says that a local recording ended by itself, for example
/// because the disk is full: {path, durationMs}.
inline constexpr const char* kRecordingEvents = "zunaro/local_recording/events";

}  // namespace app
