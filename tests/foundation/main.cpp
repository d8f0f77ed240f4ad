#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include "ui/theme/app_theme.h"

int main(int argc, char** argv) {
  g_setenv("GSETTINGS_BACKEND", "memory", TRUE);  // leaves the settings of whoever runs this alone
  gtk_init(&argc, &argv);
  testing::InitGoogleTest(&argc, argv);
  app::setUpTheme();
  return RUN_ALL_TESTS();
}
