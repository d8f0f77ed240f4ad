// The computer's clocks, as a test wants them.
#pragma once

#include <sys/syscall.h>
#include <unistd.h>

#include <ctime>

/// Seconds that somebody has set the clock forward by, and that the computer has slept.
inline time_t clockAhead = 0, timeAsleep = 0;

extern "C" [[gnu::weak]] int clock_gettime(clockid_t clock, timespec* time) noexcept {
  const long status = syscall(SYS_clock_gettime, clock, time);
  if (clock == CLOCK_REALTIME) time->tv_sec += clockAhead + timeAsleep;
  if (clock == CLOCK_BOOTTIME) time->tv_sec += timeAsleep;
  return int(status);
}
