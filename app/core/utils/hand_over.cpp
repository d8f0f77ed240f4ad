/*
 * Opens addresses in the desktop's default programs and lets the user pick files, in coroutines
 * that wait for GLib's asynchronous calls or for a dialog's answer. An address is checked for its
 * scheme first; then its program is looked up, a Start prepares the launch context with an
 * activation id, and GLib launches with that context. The functions for files all end up in
 * choose(), which shows one native dialog and gives back the chosen files, none if cancelled. What
 * is built on it turns them into local paths or writes a text to one.
 */
#include "core/utils/hand_over.h"

#include <gio/gdesktopappinfo.h>
#include <gtk/gtk.h>

#include <cstring>
#include <stdexcept>

#include "core/utils/text.h"
#include "core/utils/uri.h"
#include "toolkit/async/gio.h"

namespace app {

namespace {

using Program = std::shared_ptr<GDesktopAppInfo>;

/// None: nothing opens such addresses, or only the desktop knows what does.
Task<Program> programFor(std::string scheme) {
  // The lambda can refer to scheme, as the parameter was taken by value and lives in the
  // coroutine's frame during the wait.
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    g_app_info_get_default_for_uri_scheme_async(scheme.c_str(), nullptr, done, data);
  });
  GAppInfo* program = g_app_info_get_default_for_uri_scheme_finish(result.get(), nullptr);
  // The finish call hands us a reference, which the shared_ptr takes over.
  co_return program ? Program(G_DESKTOP_APP_INFO(program), g_object_unref) : nullptr;
}

// GLib asks for the id of a program's start when the program's environment is already made, and before 2.76 writes it
// only where programs on X11 look. So the id is made before, and GLib gets the same one.
using AppStartContext = GAppLaunchContext;
using AppStartContextClass = GAppLaunchContextClass;
// The new type adds no fields to its parent, so the parent's structs serve under the names that
// the macro expects.
G_DEFINE_TYPE(AppStartContext, app_start_context, G_TYPE_APP_LAUNCH_CONTEXT)

void app_start_context_init(AppStartContext*) {}
void app_start_context_class_init(AppStartContextClass* type) {
  // GLib frees what this returns, hence a copy for each call. Without an id the copy is null,
  // which means no id.
  type->get_startup_notify_id = [](GAppLaunchContext* context, GAppInfo*, GList*) {
    return g_strdup(static_cast<char*>(g_object_get_data(G_OBJECT(context), "id")));
  };
}

/// The start of a program. The desktop knows by its id that the user has asked for the program, and when: else the
/// window would stay behind ours.
class Start {
 public:
  // Leaves id_ null if there is no program, if its desktop file does not ask for startup
  // notification, or if the display gives no id. The launch then goes ahead with a context that
  // carries no id.
  Start(const Program& program, guint32 pressedAt) {
    g_app_launch_context_unsetenv(context(), "GDK_BACKEND");  // is meant for us alone
    if (!program || !g_desktop_app_info_get_boolean(program.get(), "StartupNotify")) return;
    GdkDisplay* display = gdk_display_get_default();
    // This second context comes from the display and can issue ids. It is kept because fail() has
    // to report to the one that issued the id.
    desktop_.reset(G_APP_LAUNCH_CONTEXT(gdk_display_get_app_launch_context(display)), g_object_unref);
    // Must come before the id is asked for: on X11 the id is made with this time in it.
    gdk_app_launch_context_set_timestamp(GDK_APP_LAUNCH_CONTEXT(desktop_.get()), pressedAt);
    id_ = g_app_launch_context_get_startup_notify_id(desktop_.get(), G_APP_INFO(program.get()), nullptr);
    if (!id_) return;
    // The context now owns the string and frees it at its own end; id_ only borrows it, so it
    // holds as long as context_ does.
    g_object_set_data_full(G_OBJECT(context()), "id", id_, g_free);
    // Programs on X11 look for the first name, those on Wayland for the second.
    for (const char* name : {"DESKTOP_STARTUP_ID", "XDG_ACTIVATION_TOKEN"})
      g_app_launch_context_setenv(context(), name, id_);
    // A program that is open already may ask for the front before the window manager has heard of the start.
    gdk_display_sync(display);
  }

  GAppLaunchContext* context() const { return context_.get(); }
  /// Else the pointer would stay busy for a while.
  void fail() const {
    // Without an id no start was announced, and there is nothing to take back.
    if (id_) g_app_launch_context_launch_failed(desktop_.get(), id_);
  }

 private:
  const std::shared_ptr<GAppLaunchContext> context_{
      static_cast<GAppLaunchContext*>(g_object_new(app_start_context_get_type(), nullptr)), g_object_unref};
  std::shared_ptr<GAppLaunchContext> desktop_;
  char* id_ = nullptr;
};

}  // namespace

Task<bool> openExternally(std::string address, guint32 pressedAt) {
  address = trimmed(address);
  const auto uri = Uri::parse(address);
  // Comes before any lookup, so an address with another scheme, such as "file", starts nothing.
  if (!uri || !(uri->isWeb() || uri->scheme == "mailto")) co_return false;
  const Start start(co_await programFor(uri->scheme), pressedAt);
  // Both address and start live in this frame, so what GLib was given stays valid until the launch
  // has ended.
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    g_app_info_launch_default_for_uri_async(address.c_str(), start.context(), nullptr, done, data);
  });
  GError* error = nullptr;
  if (g_app_info_launch_default_for_uri_finish(result.get(), &error)) co_return true;
  start.fail();
  // What follows the path may be secret.
  const std::string shown = address.substr(0, address.find_first_of("?#"));
  // An address that ends in "/room?key=1" is printed up to "/room"; one without "?" or "#" is
  // printed whole.
  g_printerr("[links] could not open %s: %s\n", shown.c_str(), error->message);
  g_error_free(error);
  co_return false;
}

std::string safeFileName(const std::string& title) {
  std::string name;
  // Steps by whole characters, so a letter beyond ASCII gives one "_" however many bytes it has:
  // "Q&A: Zoë" becomes "Q_A_ Zo_".
  for (const char* letter = title.c_str(); *letter; letter = g_utf8_next_char(letter)) {
    name += g_ascii_isalnum(*letter) || strchr("-_. ", *letter) ? *letter : '_';
  }
  return trimmed(name);
}

/// Closes the dialog together with the page or dialog that has the keyboard now: nobody would wait for the answer any
/// more.
static void closeWithPage(GtkNativeDialog* dialog, GtkWindow* window) {
  const auto isPage = [](GtkWidget* widget) {
    GtkWidget* parent = gtk_widget_get_parent(widget);
    return GTK_IS_STACK(parent) || GTK_IS_OVERLAY(parent);
  };
  // Climbs from the focused widget to the nearest one that sits directly in a stack or an overlay.
  // Without a window, a focus or such a page nothing is connected, and the dialog just waits for
  // the user.
  GtkWidget* page = window ? gtk_window_get_focus(window) : nullptr;
  while (page && !isPage(page)) page = gtk_widget_get_parent(page);
  // Sends the same signal as the user's own cancelling, so choose() wakes up and ends in the usual
  // way.
  const auto cancel = +[](GtkNativeDialog* dialog) { g_signal_emit_by_name(dialog, "response", GTK_RESPONSE_CANCEL); };
  // Connected for the life of the dialog only: a page that outlives it no longer calls the
  // handler.
  if (page) g_signal_connect_object(page, "unmap", G_CALLBACK(cancel), dialog, G_CONNECT_SWAPPED);
}

// A count and not a flag, so that the end of one dialog does not hide another that is still open.
static int openDialogs = 0;
bool isChoosingFile() { return openDialogs > 0; }

/// None: the user has cancelled.
static Task<std::vector<std::shared_ptr<GFile>>> choose(GtkFileChooserAction action,
                                                        std::function<void(GtkFileChooser*)> set) {
  // Without an application or an active window the dialog gets no parent and no title of ours.
  auto* application = g_application_get_default();
  GtkWindow* parent = application ? gtk_application_get_active_window(GTK_APPLICATION(application)) : nullptr;
  const std::shared_ptr<GtkFileChooserNative> dialog(
      gtk_file_chooser_native_new(parent ? gtk_window_get_title(parent) : nullptr, parent, action, nullptr, nullptr),
      g_object_unref);
  auto* chooser = GTK_FILE_CHOOSER(dialog.get());
  set(chooser);

  // The handler gets the address of this object, which stays put in the coroutine's frame during
  // the wait.
  const Completer<int> answer;
  const auto respond = +[](GtkNativeDialog*, int response, gpointer answer) {
    static_cast<const Completer<int>*>(answer)->complete(response);
  };
  // Connected before the dialog is shown, so that its answer cannot be missed.
  g_signal_connect(dialog.get(), "response", G_CALLBACK(respond), gpointer(&answer));
  closeWithPage(GTK_NATIVE_DIALOG(dialog.get()), parent);
  gtk_native_dialog_set_modal(GTK_NATIVE_DIALOG(dialog.get()), TRUE);
  gtk_native_dialog_show(GTK_NATIVE_DIALOG(dialog.get()));
  std::vector<std::shared_ptr<GFile>> files;
  ++openDialogs;
  const int response = co_await answer.future();
  --openDialogs;
  // Whatever is not an explicit acceptance, also the cancelling from closeWithPage, gives an empty
  // list.
  if (response != GTK_RESPONSE_ACCEPT) co_return files;
  GSList* chosen = gtk_file_chooser_get_files(chooser);
  // The list and a reference to each file are ours. The references go to the shared_ptrs, so that
  // only the list itself is left to free.
  for (GSList* file = chosen; file; file = file->next) files.emplace_back(G_FILE(file->data), g_object_unref);
  g_slist_free(chosen);
  co_return files;
}

// A file without a local path, as in some remote places, gives an empty text.
static std::string pathOf(const std::shared_ptr<GFile>& file) {
  const std::unique_ptr<char, decltype(&g_free)> path(g_file_get_path(file.get()), g_free);
  return path ? path.get() : "";
}

static Task<std::vector<std::shared_ptr<GFile>>> chooseNewFile(std::string fileName) {
  // This function is no coroutine and its parameter ends with the call, so the lambda holds a copy
  // of the name for whenever choose() runs it.
  return choose(GTK_FILE_CHOOSER_ACTION_SAVE, [fileName](GtkFileChooser* chooser) {
    gtk_file_chooser_set_current_name(chooser, fileName.c_str());
    gtk_file_chooser_set_do_overwrite_confirmation(chooser, TRUE);
  });
}

static GtkFileFilter* pictures() {
  // The filter starts with a floating reference, which the chooser that gets it takes over.
  GtkFileFilter* filter = gtk_file_filter_new();
  gtk_file_filter_add_pixbuf_formats(filter);
  return filter;
}

/// The films that GStreamer can open with the packages that the client needs.
static GtkFileFilter* films() {
  GtkFileFilter* filter = gtk_file_filter_new();
  for (const char* type : {"video/3gpp", "video/mp4", "video/ogg", "video/quicktime", "video/webm", "video/x-flv",
                           "video/x-matroska", "video/x-msvideo"})
    gtk_file_filter_add_mime_type(filter, type);
  return filter;
}

static Task<std::vector<std::string>> chooseToRead(GtkFileFilter* filter, bool several) {
  const auto files = co_await choose(GTK_FILE_CHOOSER_ACTION_OPEN, [=](GtkFileChooser* chooser) {
    gtk_file_chooser_set_select_multiple(chooser, several);
    if (filter) gtk_file_chooser_set_filter(chooser, filter);
  });
  std::vector<std::string> paths;
  // Files without a local path are left out, so the answer may be shorter than the selection, or
  // empty though the user has accepted.
  for (const auto& file : files) {
    if (const std::string path = pathOf(file); !path.empty()) paths.push_back(path);
  }
  co_return paths;
}

static Task<std::string> chooseOne(GtkFileFilter* filter) {
  const auto files = co_await chooseToRead(filter, false);
  co_return files.empty() ? "" : files.front();
}

Task<std::string> choosePicture() { return chooseOne(pictures()); }
Task<std::string> chooseFilm() { return chooseOne(films()); }

Task<std::vector<std::string>> chooseFiles(bool onlyPictures) {
  return chooseToRead(onlyPictures ? pictures() : nullptr, true);
}

Task<std::string> chooseWhereToSave(std::string fileName) {
  const auto files = co_await chooseNewFile(std::move(fileName));
  co_return files.empty() ? "" : pathOf(files.front());
}

Task<bool> exportTextFile(std::string fileName, std::string text) {
  const auto files = co_await chooseNewFile(std::move(fileName));
  if (files.empty()) co_return false;
  // Writes to the GFile and not to a path, so places without a local path work too. GLib does not
  // copy the text; it has to stay in this frame until the call has finished.
  const auto result = co_await gioCall([&](GAsyncReadyCallback done, gpointer data) {
    g_file_replace_contents_async(files.front().get(), text.data(), text.size(), nullptr, FALSE, G_FILE_CREATE_NONE,
                                  nullptr, done, data);
  });
  GError* error = nullptr;
  if (g_file_replace_contents_finish(files.front().get(), result.get(), nullptr, &error)) co_return true;
  // Copied first, as the message is freed together with the error.
  const std::string reason = error->message;
  g_error_free(error);
  throw std::runtime_error(reason);
}

}  // namespace app
