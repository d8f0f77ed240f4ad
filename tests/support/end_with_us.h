// For programs that a test starts: they end with it, also when it is killed.
#pragma once

#include <signal.h>
#include <sys/prctl.h>

/// As a GSpawnChildSetupFunc.
inline void endWithUs(void*) { prctl(PR_SET_PDEATHSIG, SIGTERM); }
