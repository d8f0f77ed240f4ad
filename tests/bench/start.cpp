// bench-start PROGRAM: how long the client takes from the start of its process until its first page is
// on the screen. Watches the screen itself, so it belongs on an empty one, without a window manager.
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <spawn.h>
#include <sys/wait.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <thread>
#include <vector>

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;
extern char** environ;

namespace {

constexpr int kRuns = 15;

/// Whether something light has been painted near the window's corner. The empty screen is black.
bool painted(Display* display) {
  XImage* image = XGetImage(display, DefaultRootWindow(display), 100, 100, 1, 1, AllPlanes, ZPixmap);
  const unsigned long pixel = XGetPixel(image, 0, 0) & 0xFFFFFF;
  XDestroyImage(image);
  return pixel > 0xF00000;
}

template <class Condition>
double waitFor(Condition condition) {
  const auto start = Clock::now();
  while (!condition()) {
    if (Clock::now() - start > 10s) return -1;
    std::this_thread::sleep_for(500us);
  }
  return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

}  // namespace

int main(int, char** arguments) {
  Display* display = XOpenDisplay(nullptr);
  if (!display || painted(display)) return std::fprintf(stderr, "This needs an empty screen.\n"), 1;
  std::vector<double> times;
  for (int run = 0; run <= kRuns; ++run) {
    pid_t process = 0;
    if (posix_spawn(&process, arguments[1], nullptr, nullptr, arguments + 1, environ) != 0) return 1;
    const double time = waitFor([&] { return painted(display); });
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
    if (time < 0) return std::fprintf(stderr, "No page within ten seconds.\n"), 1;
    waitFor([&] { return !painted(display); });
    if (run > 0) times.push_back(time);  // the first one still reads the files from the disk
  }
  std::ranges::sort(times);
  std::printf("start to first page: %.0f ms (median of %d, %.0f to %.0f)\n", times[kRuns / 2], kRuns, times.front(),
              times.back());
}
