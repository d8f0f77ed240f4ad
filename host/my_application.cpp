#include "my_application.h"

#include <dlfcn.h>
#include <glib-unix.h>
#include <locale.h>

#ifdef GDK_WINDOWING_X11
#include <gdk/gdkx.h>
#endif

#include <filesystem>
#include <stdexcept>

#include "host/background_effects.h"
#include "host/local_recording.h"
#include "toolkit/channel/module.h"
#include "toolkit/widgets/front.h"

namespace {

constexpr const char* kApplicationId = "com.qarn.meeting";
constexpr const char* kTitle = "QARN Meeting";

std::filesystem::path programFolder() { return std::filesystem::read_symlink("/proc/self/exe").parent_path(); }

/// What the application owns, apart from GObject's own memory.
struct Host {
  std::shared_ptr<app::Messenger> messenger = std::make_shared<app::Messenger>();
  zunaro::BackgroundEffects effects{*messenger, programFolder() / "data/assets/models"};
  zunaro::LocalRecording recording{messenger};  // ends first, while the effects still run
  std::vector<std::string> arguments;
  std::vector<app::ValueList> waiting;  // later starts that came before the module was ready
  bool ready = false, failed = false;
};

app::ModuleEntry loadModule() {
  std::string reasons;
  for (const char* place : {"libclientcore.so", "../lib/libclientcore.so"}) {
    void* library = dlopen((programFolder() / place).c_str(), RTLD_LAZY);
    void* entry = library ? dlsym(library, app::kModuleEntry) : nullptr;
    if (entry) return *static_cast<app::ModuleEntry*>(entry);
    reasons += std::string(dlerror()) + "\n";
  }
  throw std::runtime_error(reasons);
}

/// Loaded for the first window, and set up before it.
const app::ModuleEntry& module() {
  static const app::ModuleEntry entry = [] {
    const app::ModuleEntry loaded = loadModule();
    loaded.setUp();
    return loaded;
  }();
  return entry;
}

bool windowManagerDrawsTitleBar(GtkWindow* window) {
#ifdef GDK_WINDOWING_X11
  GdkScreen* screen = gtk_window_get_screen(window);
  return GDK_IS_X11_SCREEN(screen) && g_strcmp0(gdk_x11_screen_get_window_manager_name(screen), "GNOME Shell") != 0;
#else
  return false;
#endif
}

GtkWindow* createWindow(GtkApplication* application) {
  GtkWindow* window = GTK_WINDOW(gtk_application_window_new(application));
  gtk_window_set_title(window, kTitle);
  if (!windowManagerDrawsTitleBar(window)) {
    GtkWidget* header = gtk_header_bar_new();
    gtk_header_bar_set_title(GTK_HEADER_BAR(header), kTitle);
    gtk_header_bar_set_show_close_button(GTK_HEADER_BAR(header), TRUE);
    gtk_widget_show(header);
    gtk_window_set_titlebar(window, header);
  }
  gtk_window_set_default_size(window, 1280, 720);
  const auto icon = programFolder() / "data/app_icon.png";
  if (std::filesystem::exists(icon)) gtk_window_set_icon_from_file(window, icon.c_str(), nullptr);
  return window;
}

}  // namespace

struct _MyApplication {
  GtkApplication parent_instance;
  Host* host;
};
G_DEFINE_TYPE(MyApplication, my_application, GTK_TYPE_APPLICATION)

namespace {

/// Hands the arguments of a later start to the module.
app::Task<void> openLater(Host* host, app::ValueList arguments) {
  if (!host->ready) {
    host->waiting.push_back(std::move(arguments));
    co_return;
  }
  co_await host->messenger->call(app::kLaunchChannel, "open", std::move(arguments));
}

/// Says in a plain window why the program cannot run. Closing it ends the program.
void showFailure(MyApplication* self, GtkWindow* window, const std::string& reason) {
  self->host->failed = true;
  GtkWidget* dialog = gtk_message_dialog_new(nullptr, GtkDialogFlags(0), GTK_MESSAGE_ERROR, GTK_BUTTONS_CLOSE,
                                             "%s could not start", kTitle);
  gtk_message_dialog_format_secondary_text(GTK_MESSAGE_DIALOG(dialog), "%s", reason.c_str());
  gtk_window_set_title(GTK_WINDOW(dialog), kTitle);
  gtk_window_set_application(GTK_WINDOW(dialog), GTK_APPLICATION(self));
  g_signal_connect(dialog, "response", G_CALLBACK(gtk_widget_destroy), nullptr);
  if (window) gtk_widget_destroy(GTK_WIDGET(window));
  gtk_widget_show(dialog);
}

app::Task<void> runModule(MyApplication* self) {
  Host* host = self->host;
  host->ready = false;  // the module may have had another window before
  GtkWindow* window = nullptr;
  try {
    const app::ModuleEntry& entry = module();
    window = createWindow(GTK_APPLICATION(self));
    co_await entry.start({window, host->messenger, std::exchange(host->arguments, {})});
  } catch (const std::exception& error) {
    g_warning("%s", error.what());
    showFailure(self, window, error.what());
    co_return;
  }
  gtk_window_present(window);
  host->ready = true;
  for (auto& arguments : std::exchange(host->waiting, {})) {
    co_await openLater(host, std::move(arguments));
  }
}

void activate(GApplication* application) {
  if (GList* windows = gtk_application_get_windows(GTK_APPLICATION(application))) {
    auto* window = GTK_WINDOW(windows->data);  // hidden until its first page is ready
    if (gtk_widget_get_visible(GTK_WIDGET(window))) ui::bringToFront(window);
    return;
  }
  app::spawn(runModule(MY_APPLICATION(application)));
}

/// Runs in every process that is started: the first one opens the window, a later one only wakes
/// it. Its arguments then go to the first one as a command line.
gboolean readCommandLine(GApplication* application, char*** arguments, int* status) {
  MY_APPLICATION(application)->host->arguments = {*arguments + 1, *arguments + g_strv_length(*arguments)};
  GError* error = nullptr;
  if (!g_application_register(application, nullptr, &error)) {
    g_warning("Failed to register: %s", error->message);
    g_error_free(error);
    *status = 1;
    return TRUE;
  }
  g_application_activate(application);
  *status = 0;
  return FALSE;
}

int takeCommandLine(GApplication* application, GApplicationCommandLine* line) {
  if (!g_application_command_line_get_is_remote(line)) return 0;  // the module has them already
  int count = 0;
  char** arguments = g_application_command_line_get_arguments(line, &count);
  app::ValueList texts(arguments + std::min(count, 1), arguments + count);
  g_strfreev(arguments);
  app::spawn(openLater(MY_APPLICATION(application)->host, std::move(texts)));
  return 0;
}

void openFiles(GApplication* application, GFile** files, int count, const char*) {
  app::ValueList texts;
  for (int i = 0; i < count; ++i) {
    char* uri = g_file_get_uri(files[i]);
    texts.push_back(uri);
    g_free(uri);
  }
  app::spawn(openLater(MY_APPLICATION(application)->host, std::move(texts)));
}

/// Logging out ends the program as closing its window does: it leaves the meeting and finishes the
/// recording.
gboolean closeWindows(gpointer application) {
  while (GList* windows = gtk_application_get_windows(GTK_APPLICATION(application))) {
    gtk_widget_destroy(GTK_WIDGET(windows->data));
  }
  return G_SOURCE_CONTINUE;
}

void startUp(GApplication* application) {
  G_APPLICATION_CLASS(my_application_parent_class)->startup(application);
  // GTK has taken over the locale. LiveKit writes JSON with its decimal comma, and ends the program on reading that.
  setlocale(LC_NUMERIC, "C");
  // A meeting goes on without the session bus. GLib would end the program together with it.
  if (auto* bus = g_application_get_dbus_connection(application)) g_dbus_connection_set_exit_on_close(bus, FALSE);
  for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
    g_unix_signal_add(signal, closeWindows, application);
  }
}

void finalize(GObject* object) {
  delete MY_APPLICATION(object)->host;
  G_OBJECT_CLASS(my_application_parent_class)->finalize(object);
}

}  // namespace

static void my_application_class_init(MyApplicationClass* type) {
  auto* application = G_APPLICATION_CLASS(type);
  application->startup = startUp;
  application->activate = activate;
  application->local_command_line = readCommandLine;
  application->command_line = takeCommandLine;
  application->open = openFiles;
  G_OBJECT_CLASS(type)->finalize = finalize;
}

static void my_application_init(MyApplication* self) { self->host = new Host; }

MyApplication* newMyApplication() {
  g_set_prgname(kApplicationId);
  return MY_APPLICATION(g_object_new(my_application_get_type(), "application-id", kApplicationId, "flags",
                                     G_APPLICATION_HANDLES_OPEN | G_APPLICATION_HANDLES_COMMAND_LINE, nullptr));
}

bool hasFailed(MyApplication* self) { return self->host->failed; }
