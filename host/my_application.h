// The one running instance: its window, the application module inside it, and the host's services.
#pragma once

#include <gtk/gtk.h>

G_DECLARE_FINAL_TYPE(MyApplication, my_application, MY, APPLICATION, GtkApplication)

MyApplication* newMyApplication();

/// Whether the application module could not start, after the application has run.
bool hasFailed(MyApplication* self);
