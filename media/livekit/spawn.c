// At every join and every reconnection the LiveKit core asks two programs for the system's name, and
// waits for them: 70 ms, and more where lsb_release is a script in Python. Told that there are none,
// it reads /etc/os-release. All else that the process starts goes on to the C library.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <errno.h>
#include <spawn.h>
#include <string.h>

int posix_spawnp(pid_t* restrict process, const char* restrict file, const posix_spawn_file_actions_t* restrict actions,
                 const posix_spawnattr_t* restrict attributes, char* const arguments[restrict],
                 char* const environment[restrict]) {
  if (!strcmp(file, "lsb_release") || !strcmp(file, "getconf")) return ENOENT;
  const __typeof__(&posix_spawnp) next = dlsym(RTLD_NEXT, "posix_spawnp");
  return next(process, file, actions, attributes, arguments, environment);
}
