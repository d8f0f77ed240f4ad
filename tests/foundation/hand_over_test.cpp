#include "core/utils/hand_over.h"

#include <glib/gstdio.h>
#include <gtk/gtk.h>

#include "support/await.h"

namespace app {
namespace {

GtkWidget* openDialog() {
  GtkWidget* found = nullptr;
  GList* windows = gtk_window_list_toplevels();
  for (GList* window = windows; window; window = window->next) {
    if (GTK_IS_FILE_CHOOSER(window->data)) found = GTK_WIDGET(window->data);
  }
  g_list_free(windows);
  return found;
}

/// Answers the save dialog as soon as it is there.
Task<void> choose(std::string folder, int response) {
  while (!openDialog()) co_await sleepFor(std::chrono::milliseconds(5));
  auto* dialog = GTK_FILE_CHOOSER(openDialog());
  char* name = gtk_file_chooser_get_current_name(dialog);
  EXPECT_STREQ(name, "chat.txt");
  g_free(name);
  gtk_file_chooser_set_current_folder(dialog, folder.c_str());
  co_await sleepFor(std::chrono::milliseconds(100));  // the folder is read in the meantime
  gtk_dialog_response(GTK_DIALOG(dialog), response);
}

TEST(ExportTextFile, SavesWhereTheUserSays) {
  char* folder = g_dir_make_tmp("export-XXXXXX", nullptr);
  const std::string file = std::string(folder) + "/chat.txt";

  spawn(choose(folder, GTK_RESPONSE_CANCEL));
  EXPECT_FALSE(await(exportTextFile("chat.txt", "سلام\n")));
  EXPECT_FALSE(g_file_test(file.c_str(), G_FILE_TEST_EXISTS));

  spawn(choose(folder, GTK_RESPONSE_ACCEPT));
  EXPECT_TRUE(await(exportTextFile("chat.txt", "سلام\n")));
  char* saved = nullptr;
  ASSERT_TRUE(g_file_get_contents(file.c_str(), &saved, nullptr, nullptr));
  EXPECT_STREQ(saved, "سلام\n");

  g_free(saved);
  g_unlink(file.c_str());
  g_rmdir(folder);
  g_free(folder);
}

TEST(OpenExternally, OpensNothingButPagesAndMail) {
  for (const char* address : {"", "not an address", "file:///etc/passwd", "zunaro://join/ABC"}) {
    EXPECT_FALSE(await(openExternally(address))) << address;
  }
}

}  // namespace
}  // namespace app
