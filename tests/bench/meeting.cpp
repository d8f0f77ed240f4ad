// bench-meeting: what the meeting's page costs while nine people move, beside decoding: preparing
// their pictures and drawing them (no more than 15 % of a core together); and how long a click
// takes to show meanwhile (no more than 50 ms).
#include <sys/resource.h>

#include <cstdio>

#include "look/people.h"
#include "look/room.h"
#include "look/screens.h"
#include "support/driver.h"

static double seconds(int who) {
  rusage used;
  getrusage(who, &used);
  return used.ru_utime.tv_sec + used.ru_stime.tv_sec +
         (used.ru_utime.tv_usec + used.ru_stime.tv_usec) / 1e6;
}

int main(int argc, char** argv) {
  const int duration = argc > 1 ? atoi(argv[1]) : 10;
  gtk_init(nullptr, nullptr);
  setUpScreens("en");
  std::vector<Person> people;
  for (int i = 0; i < 9; ++i)
    people.push_back({.name = "Person " + std::to_string(i + 1), .speaking = i == 4});
  const auto participants = meeting(people);
  GtkWidget* window = driver::open(room({.participants = participants}));
  driver::settle();
  const Moving moving(participants);
  waitFor([] { return false; }, std::chrono::seconds(1));

  const double all = seconds(RUSAGE_SELF), drawing = seconds(RUSAGE_THREAD);
  waitFor([] { return false; }, std::chrono::seconds(duration));
  std::printf("nine people: %.1f %% of a core, %.1f %% of it for drawing\n",
              100 * (seconds(RUSAGE_SELF) - all) / duration,
              100 * (seconds(RUSAGE_THREAD) - drawing) / duration);

  double slowest = 0;
  for (int i = 0; i < 20; ++i) {
    bool painted = false;
    const gint64 start = g_get_monotonic_time();
    driver::click(driver::find(window, "view"));
    auto paint = +[](GtkWidget*, GdkFrameClock*, gpointer done) -> gboolean { return *static_cast<bool*>(done) = true; };
    const guint tick = gtk_widget_add_tick_callback(window, paint, &painted, nullptr);
    waitFor([&] { return painted; });
    gtk_widget_remove_tick_callback(window, tick);
    slowest = std::max(slowest, double(g_get_monotonic_time() - start) / 1000);
  }
  std::printf("the slowest of 20 clicks was answered after %.0f ms\n", slowest);
}
