/*
 * Checks what leaves the application: a text file saved through the dialog, and addresses handed
 * to other programs.
 */
#include "core/utils/hand_over.h"

#include <glib/gstdio.h>
#include <gtk/gtk.h>

#include "support/save_dialog.h"

namespace app {
namespace {

TEST(ExportTextFile, SavesWhereTheUserSays) {
  char* folder = g_dir_make_tmp("export-XXXXXX", nullptr);
  const std::string file = std::string(folder) + "/chat.txt";

  // Started before the export, which does not finish until the dialog has been answered.
  // Cancelling must give false and leave no file behind.
  spawn(chooseWhere(folder, "chat.txt", GTK_RESPONSE_CANCEL));
  EXPECT_FALSE(await(exportTextFile("chat.txt", "سلام\n")));
  EXPECT_FALSE(g_file_test(file.c_str(), G_FILE_TEST_EXISTS));

  spawn(chooseWhere(folder, "chat.txt"));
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
  // None of these is a web page or mail address, the application's own scheme included.
  for (const char* address : {"", "not an address", "file:///etc/passwd", "zunaro://join/ABC"}) {
    EXPECT_FALSE(await(openExternally(address))) << address;
  }
}

}  // namespace
}  // namespace app
