#include <sys/resource.h>

#include <algorithm>

#include "media/memory.h"
#include "media/room.h"
#include "my_application.h"
#include "toolkit/state/provider.h"

/// Each person in a meeting takes some files, and a large meeting would use up the usual 1024.
static void allowManyFiles() {
  rlimit files{};
  if (getrlimit(RLIMIT_NOFILE, &files)) return;
  files.rlim_cur = std::max(files.rlim_cur, std::min<rlim_t>(files.rlim_max, 65536));
  setrlimit(RLIMIT_NOFILE, &files);
}

int main(int argc, char** argv) {
  media::keepMemoryTogether();
  allowManyFiles();
  g_setenv("GDK_BACKEND", "x11", FALSE);  // keeps what the user has chosen
  MyApplication* application = newMyApplication();
  const int status = g_application_run(G_APPLICATION(application), argc, argv);
  const bool failed = hasFailed(application);
  g_object_unref(application);
  app::releaseKept();
  media::finish();
  return failed ? 1 : status;
}
