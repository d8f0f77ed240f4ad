// Somebody who answers the dialogs that ask for a file, or where to save one.
#pragma once

#include <gtest/gtest.h>
#include <gtk/gtk.h>

#include "support/await.h"

namespace app {

inline GtkWidget* openFileDialog() {
  GtkWidget* found = nullptr;
  GList* windows = gtk_window_list_toplevels();
  for (GList* window = windows; window; window = window->next) {
    if (GTK_IS_FILE_CHOOSER(window->data) && gtk_widget_get_mapped(GTK_WIDGET(window->data)))
      found = GTK_WIDGET(window->data);
  }
  g_list_free(windows);
  return found;
}

/// Answers the dialog as soon as it is there. It must propose this name.
inline Task<void> chooseWhere(std::string folder, std::string proposed, int response = GTK_RESPONSE_ACCEPT) {
  while (!openFileDialog()) co_await sleepFor(std::chrono::milliseconds(5));
  auto* dialog = GTK_FILE_CHOOSER(openFileDialog());
  char* name = gtk_file_chooser_get_current_name(dialog);
  EXPECT_EQ(name, proposed);
  g_free(name);
  gtk_file_chooser_set_current_folder(dialog, folder.c_str());
  co_await sleepFor(std::chrono::milliseconds(100));  // the folder is read in the meantime
  gtk_dialog_response(GTK_DIALOG(dialog), response);
}

}  // namespace app
