// What benchmarks of pages have in common.
#pragma once

#include <malloc.h>
#include <sys/resource.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <string>
#include <vector>

#include "support/driver.h"

inline double milliseconds(gint64 since) { return double(g_get_monotonic_time() - since) / 1000; }

/// Until the window has painted what there is to see now.
inline void waitForPaint(GtkWidget* window) {
  bool painted = false;
  GdkFrameClock* clock = gtk_widget_get_frame_clock(window);
  const auto done = +[](GdkFrameClock*, gpointer painted) { *static_cast<bool*>(painted) = true; };
  const gulong handler = g_signal_connect(clock, "after-paint", G_CALLBACK(done), &painted);
  gdk_frame_clock_request_phase(clock, GDK_FRAME_CLOCK_PHASE_PAINT);
  waitFor([&] { return painted; });
  g_signal_handler_disconnect(clock, handler);
}

/// In seconds, of RUSAGE_SELF or RUSAGE_THREAD.
inline double processorTime(int who) {
  rusage used;
  getrusage(who, &used);
  return used.ru_utime.tv_sec + used.ru_stime.tv_sec + (used.ru_utime.tv_usec + used.ru_stime.tv_usec) / 1e6;
}

/// What is the process's own, in MB.
inline double memory() {
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);)
    if (line.starts_with("RssAnon:")) return std::stod(line.substr(8)) / 1024;
  return 0;
}

/// What of it is in use, in MB. The rest was needed for a moment, often by what stands in for the server.
inline double memoryInUse() {
  const auto heap = mallinfo2();
  return double(heap.uordblks + heap.hblkhd) / (1 << 20);
}

/// What steps cost the page's thread, each until it is painted.
struct Times {
  std::vector<double> all;
  template <class Step>
  void add(GtkWidget* window, Step step) {
    const double start = processorTime(RUSAGE_THREAD);
    step();
    waitForPaint(window);
    all.push_back(1000 * (processorTime(RUSAGE_THREAD) - start));
  }
  void print(const char* what) {
    std::ranges::sort(all);
    std::printf("%s: %.1f ms, the slowest of %zu %.1f ms\n", what, all[all.size() / 2], all.size(), all.back());
  }
};
