#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include "toolkit/state/provider.h"

#include "ui/theme/app_theme.h"

int main(int argc, char** argv) {
  g_setenv("GSETTINGS_BACKEND", "memory", TRUE);  // leaves the settings of whoever runs this alone
  gtk_init(&argc, &argv);
  testing::InitGoogleTest(&argc, argv);
  app::setUpTheme();
  const int result = RUN_ALL_TESTS();
  app::releaseKept();  // in order, while the libraries below are still there
  return result;
}
