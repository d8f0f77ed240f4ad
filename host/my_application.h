// The one running instance: its window, the application module inside it, and the host's services.
#pragma once

#include <gtk/gtk.h>

G_DECLARE_FINAL_TYPE(MyApplication, my_application, MY, APPLICATION, GtkApplication)

MyApplication* my_application_new();

/// Whether the application module could not start, after the application has run.
bool my_application_failed(MyApplication* self);
