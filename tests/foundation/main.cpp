#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include "look/screens.h"
#include "toolkit/state/provider.h"

int main(int argc, char** argv) {
  g_setenv("GSETTINGS_BACKEND", "memory", TRUE);  // leaves the settings of whoever runs this alone
  gtk_init(&argc, &argv);
  testing::InitGoogleTest(&argc, argv);
  setUpScreens("en");  // first of all: the practice server that somebody may have open is none of the tests' business
  const int result = RUN_ALL_TESTS();
  app::releaseKept();  // in order, while the libraries below are still there
  return result;
}
