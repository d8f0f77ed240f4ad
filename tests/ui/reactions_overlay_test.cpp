/*
 * Checks that a reaction floating up the window cleans up behind itself. A provider with a single
 * reaction feeds the overlay, and two pictures of the real screen content, taken 1.5 seconds
 * apart, show which lines are in use.
 */
#include "ui/widgets/room/stage/reactions_overlay.h"

#include "support/driver.h"

namespace app {
namespace {

struct OneReaction : ReactionsNotifier {
  OneReaction() { set({{.id = 1, .emoji = "👍"}}); }
};

/// Which lines of the window show something, as the screen has them and not as GTK would draw them now.
std::pair<int, int> linesInUse(GtkWidget* window) {
  const int width = gtk_widget_get_allocated_width(window), height = gtk_widget_get_allocated_height(window);
  GdkPixbuf* picture = gdk_pixbuf_get_from_window(gtk_widget_get_window(window), 0, 0, width, height);
  const guchar* pixels = gdk_pixbuf_get_pixels(picture);
  // A line may be padded at its end, so only the bytes of real pixels are compared.
  const int line = gdk_pixbuf_get_rowstride(picture), bytes = width * gdk_pixbuf_get_n_channels(picture);
  int first = -1, last = -1;
  for (int y = 0; y < height; ++y) {
    // The top line serves as the background, so nothing may be drawn there. If all lines equal it,
    // both results stay -1.
    if (!memcmp(pixels + y * line, pixels, std::size_t(bytes))) continue;
    if (first < 0) first = y;
    last = y;
  }
  g_object_unref(picture);
  return {first, last};
}

/// Over people whose cameras are off, nothing else draws anything.
TEST(Reactions, LeaveNoTrailWhereNothingMovesBeneathThem) {
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", TRUE, nullptr);
  const auto one = reactionsProvider.replace([] { return std::make_shared<OneReaction>(); });
  const ui::El overlay = ui::make<ReactionsOverlay>().expand(true, true);
  GtkWidget* window = driver::open(ui::column(0, {ui::row(0).size(-1, 200), overlay.margin(0, 100)}), {600, 800});
  letPass(std::chrono::milliseconds(500));
  const auto [top, bottom] = linesInUse(window);
  EXPECT_GT(top, 200);
  letPass(std::chrono::milliseconds(1500));
  const auto [laterTop, laterBottom] = linesInUse(window);
  EXPECT_LT(laterTop, top - 20);
  // The lower edge is the real test: remains of earlier frames would hold it down while the upper
  // edge rises.
  EXPECT_LT(laterBottom, bottom - 20);
  gtk_widget_destroy(window);
  g_object_set(gtk_settings_get_default(), "gtk-enable-animations", FALSE, nullptr);
}

}  // namespace
}  // namespace app
