// bench-list: what 5,000 messages cost in a panel 360 wide. Times are those of the page's thread, so that they
// hold on a busy machine, too; only opening is told as one waits for it.
#include <cstdio>

#include "bench/measure.h"
#include "look/lists.h"
#include "look/screens.h"

int main(int argc, char** argv) {
  gtk_init(&argc, &argv);
  setUpScreens("en");
  const ui::El place = ui::column(0);
  GtkWidget* window = driver::open(place, {360, 640});
  const ConversationPage warm = conversationPage();  // fonts and icons are there in any meeting
  warm.show(conversation(20));
  place.add(warm.root);
  driver::settle();
  place.clear();
  driver::settle();

  std::vector<Said> said = conversation(5000);
  const double before = memory();
  const gint64 start = g_get_monotonic_time();
  Times open, steps, pages, news;
  ConversationPage page;
  open.add(window, [&] {
    page = conversationPage();
    page.show(said);
    place.add(page.root);
  });
  std::printf("opened and painted after %.0f ms, %.1f ms of work\n", milliseconds(start), open.all[0]);

  GtkAdjustment* scroller = gtk_scrolled_window_get_vadjustment(page.root.as<GtkScrolledWindow>());
  const auto scroll = [&](double distance) {
    return [=] { gtk_adjustment_set_value(scroller, gtk_adjustment_get_value(scroller) + distance); };
  };
  for (int i = 0; i < 500; ++i) steps.add(window, scroll(-75));
  steps.print("a step of the wheel");
  for (int i = 0; i < 300; ++i) pages.add(window, scroll(-600));
  pages.print("a page");
  std::printf("memory: %.1f MB more than without\n", memory() - before);

  page.list->scrollToEnd();
  driver::settle();
  for (int i = 0; i < 50; ++i) {
    said.push_back(conversation(1, int(said.size()))[0]);
    news.add(window, [&] { page.show(said); });
  }
  news.print("a new message");
  gtk_widget_destroy(window);
  app::releaseKept();
}
