// bench-hub: what 1,000 past meetings cost on the meetings page, compared with 50.
#include <cstdio>

#include "bench/measure.h"
#include "look/meetings.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "providers/meetings/previous_meetings_provider.h"

using namespace app;

/// How much more memory there is once all are known and shown.
static double measure(int meetings, bool tell) {
  GtkWidget* window = driver::open(meetingsPage(meetings));
  driver::settle();
  // Taken with the page already open, so that only the previous meetings and their rows count.
  const double before = memoryInUse();
  const auto rooms = meetingRoomsProvider();
  rooms->openTab(MeetingRoomsTab::previous);
  const auto previous = previousMeetingsProvider();
  // Waits for the whole list, so that fetching it is not part of the opening timed below.
  waitFor([&] { return previous->state().meetings && previous->state().meetings->size() == std::size_t(meetings); });
  driver::settle();
  // Leaves the tab again: opening it below then shows meetings that are already known.
  rooms->openTab(MeetingRoomsTab::upcoming);
  driver::settle();

  Times open, steps;
  const gint64 start = g_get_monotonic_time();
  open.add(window, [&] { rooms->openTab(MeetingRoomsTab::previous); });
  if (tell) std::printf("seen after %.0f ms, %.1f ms of work\n", milliseconds(start), open.all[0]);
  GtkWidget* area = gtk_widget_get_ancestor(driver::find(window, "meeting-rows"), GTK_TYPE_SCROLLED_WINDOW);
  GtkAdjustment* scroller = gtk_scrolled_window_get_vadjustment(GTK_SCROLLED_WINDOW(area));
  for (int i = 0; i < 300; ++i) {
    steps.add(window, [&] { gtk_adjustment_set_value(scroller, gtk_adjustment_get_value(scroller) + 75); });
  }
  if (tell) steps.print("a step of the wheel");
  // Read while the rows still exist; after the window is destroyed their cost would be gone.
  const double more = memoryInUse() - before;
  gtk_widget_destroy(window);
  driver::settle();
  releaseKept();
  return more;
}

int main(int argc, char** argv) {
  gtk_init(&argc, &argv);
  setUpScreens("en");
  // The result is dropped: this run only loads what later ones share, which would otherwise be
  // charged to the 50 meetings and make the difference too small.
  measure(50, false);  // fonts and icons
  const double few = measure(50, false);
  std::printf("memory: %.1f MB more than with 50\n", measure(1000, true) - few);
}
