#include "host/my_application.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>

namespace {

struct Seen {
  std::string title;
  int width = 0, height = 0, windows = 0, laterStart = -1;
};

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
  if (windows.empty()) return G_SOURCE_CONTINUE;
  seen->title = gtk_window_get_title(windows[0]);
  gtk_window_get_size(windows[0], &seen->width, &seen->height);

  const auto self = std::filesystem::canonical("/proc/self/exe");
  const std::string program = self.parent_path().parent_path() / "bin/clienthost";
  const char* arguments[] = {program.c_str(), "zunaro://join/ABC", nullptr};
  GPid process = 0;
  g_spawn_async(nullptr, const_cast<char**>(arguments), nullptr, G_SPAWN_DO_NOT_REAP_CHILD, nullptr, nullptr, &process,
                nullptr);
  const auto ended = +[](GPid, int status, gpointer data) {
    auto* seen = static_cast<Seen*>(data);
    seen->laterStart = status;
    seen->windows = int(visibleWindows().size());
    raise(SIGTERM);
  };
  g_child_watch_add(process, ended, seen);
  return G_SOURCE_REMOVE;
}

TEST(Program, HasOneWindowHoweverOftenItIsStarted) {
  Seen seen;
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
}

}  // namespace
