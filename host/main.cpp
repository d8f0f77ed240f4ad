#include "media/room.h"
#include "my_application.h"
#include "toolkit/state/provider.h"

int main(int argc, char** argv) {
  g_setenv("GDK_BACKEND", "x11", FALSE);  // keeps what the user has chosen
  MyApplication* application = newMyApplication();
  const int status = g_application_run(G_APPLICATION(application), argc, argv);
  const bool failed = hasFailed(application);
  g_object_unref(application);
  app::releaseKept();
  media::finish();
  return failed ? 1 : status;
}
