#pragma once

#include <gtk/gtk.h>

namespace app {

/// Keeps the screen from being turned off for as long as it lives.
class StayAwake {
 public:
  explicit StayAwake(const char* reason) {
    GApplication* program = g_application_get_default();
    if (GTK_IS_APPLICATION(program))
      cookie_ = gtk_application_inhibit(GTK_APPLICATION(program), nullptr, GTK_APPLICATION_INHIBIT_IDLE, reason);
  }
  StayAwake(const StayAwake&) = delete;
  ~StayAwake() {
    if (cookie_) gtk_application_uninhibit(GTK_APPLICATION(g_application_get_default()), cookie_);
  }

 private:
  guint cookie_ = 0;
};

}  // namespace app
