/*
 * Runs the built program as a process of its own, and the application inside the test's process,
 * to check how they live with the session bus and with a second start. The first test starts the
 * program on a private bus, takes that bus away and looks at the process through waitpid and
 * /proc. The second runs the application's main loop here; a timer set before it starts the
 * program again, notes what it finds in Seen and ends the loop with a signal, after which the test
 * compares the notes.
 */
#include "host/my_application.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <csignal>
#include <filesystem>
#include <fstream>

#include "support/await.h"
#include "support/known_desktop.h"

using namespace std::chrono_literals;

namespace {

// Filled in by callbacks while the main loop runs, and read after it. laterStart begins at -1, so
// a second start that never ended can't pass for one that ended with 0.
struct Seen {
  std::string title;
  int width = 0, height = 0, windows = 0, laterStart = -1;
};

// Only mapped windows count, since GTK also lists toplevels that aren't on the screen. The list
// itself is freed here; the windows still belong to GTK.
std::vector<GtkWindow*> visibleWindows() {
  std::vector<GtkWindow*> visible;
  GList* all = gtk_window_list_toplevels();
  for (GList* window = all; window; window = window->next) {
    if (gtk_widget_get_mapped(GTK_WIDGET(window->data))) visible.push_back(GTK_WINDOW(window->data));
  }
  g_list_free(all);
  return visible;
}

/// Once the window is there, starts the program again; when that has ended, ends the program
/// as logging out does.
gboolean startAgain(gpointer data) {
  auto* seen = static_cast<Seen*>(data);
  const auto windows = visibleWindows();
  // The timer tries again every 20 ms until a window is mapped; after that it is removed, so the
  // program is started again just once.
  if (windows.empty()) return G_SOURCE_CONTINUE;
  seen->title = gtk_window_get_title(windows[0]);
  gtk_window_get_size(windows[0], &seen->width, &seen->height);

  // Found from the test's own executable, so that it doesn't matter in which directory the test is
  // run.
  const auto self = std::filesystem::canonical("/proc/self/exe");
  const std::string program = self.parent_path().parent_path() / "bin/clienthost";
  const char* arguments[] = {program.c_str(), "zunaro://join/ABC", nullptr};
  GPid process = 0;
  // Without DO_NOT_REAP_CHILD, GLib would reap the process itself and the watch below could not
  // learn its status.
  g_spawn_async(nullptr, const_cast<char**>(arguments), nullptr, G_SPAWN_DO_NOT_REAP_CHILD, nullptr, nullptr, &process,
                nullptr);
  const auto ended = +[](GPid, int status, gpointer data) {
    auto* seen = static_cast<Seen*>(data);
    seen->laterStart = status;
    // Counted only once the second start has ended, when a window it had caused would be there
    // too.
    seen->windows = int(visibleWindows().size());
    raise(SIGTERM);
  };
  g_child_watch_add(process, ended, seen);
  return G_SOURCE_REMOVE;
}

std::string contentOf(const std::string& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

/// With a session bus of its own, which ends before it, and with few files allowed.
TEST(Program, OutlastsTheSessionBusAndMayOpenManyFiles) {
  GTestDBus* bus = g_test_dbus_new(G_TEST_DBUS_NONE);
  // Copied into strings before the bus starts, because GTestDBus changes this process's
  // environment; the end of the test puts both back for the tests after it.
  const std::string display = g_getenv("DISPLAY"), session = g_getenv("DBUS_SESSION_BUS_ADDRESS");
  g_test_dbus_up(bus);
  const auto self = std::filesystem::canonical("/proc/self/exe");
  // Only the soft limit is lowered, so the program may raise it again. Through exec it takes over
  // the shell's process number, so that /proc, waitpid and kill below reach the program and not a
  // shell.
  const std::string start =
      "ulimit -Sn 256; DISPLAY=" + display + " exec " + (self.parent_path().parent_path() / "bin/clienthost").string();
  const char* arguments[] = {"sh", "-c", start.c_str(), nullptr};
  GPid process = 0;
  constexpr auto kFlags = GSpawnFlags(G_SPAWN_SEARCH_PATH | G_SPAWN_DO_NOT_REAP_CHILD);
  ASSERT_TRUE(
      g_spawn_async(nullptr, const_cast<char**>(arguments), nullptr, kFlags, nullptr, nullptr, &process, nullptr));
  const std::string folder = "/proc/" + std::to_string(process);
  // It is there once it has asked the bus for its name.
  const std::shared_ptr<GDBusConnection> other(
      g_dbus_connection_new_for_address_sync(g_test_dbus_get_bus_address(bus),
                                             GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                                  G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
                                             nullptr, nullptr, nullptr),
      g_object_unref);
  bool isThere = false;
  // At most 500 rounds with 20 ms between them, so about ten seconds.
  for (int i = 0; i < 500 && !isThere; ++i, g_usleep(20'000)) {
    GVariant* reply = g_dbus_connection_call_sync(other.get(), "org.freedesktop.DBus", "/", "org.freedesktop.DBus",
                                                  "NameHasOwner", g_variant_new("(s)", "com.qarn.meeting"), nullptr,
                                                  G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
    gboolean owned = FALSE;
    g_variant_get(reply, "(b)", &owned);
    g_variant_unref(reply);
    isThere = owned;
  }
  EXPECT_TRUE(isThere);
  letPass(500ms);  // until it has settled
  // The test itself outlives this: GDBus by default ends a process only for shared connections
  // from g_bus_get, and the one above was opened by address.
  g_test_dbus_stop(bus);
  letPass(500ms);  // so long it would take to end
  // With WNOHANG, 0 means that the child is still running; its number would mean that it has
  // ended.
  EXPECT_EQ(waitpid(process, nullptr, WNOHANG), 0) << "the program has ended with the bus";
  // Read before the kill, as a process that has ended no longer shows its limits.
  const std::string limits = contentOf(folder + "/limits");
  EXPECT_FALSE(limits.contains("Max open files            256 "));
  kill(process, SIGKILL);
  waitpid(process, nullptr, 0);
  g_object_unref(bus);
  g_setenv("DBUS_SESSION_BUS_ADDRESS", session.c_str(), TRUE);
  g_setenv("DISPLAY", display.c_str(), TRUE);
}

TEST(Program, HasOneWindowHoweverOftenItIsStarted) {
  KnownDesktop desktop({"_NET_ACTIVE_WINDOW"});
  Seen seen;
  // Has to be set up before g_application_run, which doesn't return until the application ends.
  g_timeout_add(20, startAgain, &seen);
  MyApplication* application = newMyApplication();
  char name[] = "clienthost";
  char* arguments[] = {name, nullptr};
  EXPECT_EQ(g_application_run(G_APPLICATION(application), 1, arguments), 0);
  EXPECT_FALSE(hasFailed(application));
  g_object_unref(application);

  EXPECT_EQ(seen.title, "QARN Meeting");
  EXPECT_EQ(seen.width, 1280);
  EXPECT_EQ(seen.height, 720);
  EXPECT_EQ(seen.laterStart, 0);
  EXPECT_EQ(seen.windows, 1);
  EXPECT_NE(desktop.timeOfWish(), 0) << "KDE would leave the window behind the browser with the meeting's link";
}

}  // namespace
