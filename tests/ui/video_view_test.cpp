/*
 * Shows made-up video frames and pictures in real windows and reads the drawn pixels back to see
 * what the views do. The Zoom tests push one frame with a light corner and follow zooming and
 * dragging by the share of light pixels. Another test pushes grey frames from a second thread at
 * various speeds and expects the last one to be what stays. The final test sends scroll and touch
 * events to a shared screen and an enlarged photo, and compares whole pictures.
 */
#include "ui/widgets/room/stage/video_view.h"

#include <gtest/gtest.h>

#include <cstring>
#include <thread>

#include "look/people.h"
#include "look/screens.h"
#include "support/await.h"
#include "support/driver.h"
#include "ui/widgets/room/chat/zoomed_picture.h"
#include "ui/widgets/room/screen_share/screen_share_view.h"

using namespace std::chrono_literals;

namespace app {
namespace {

/// Dark, but for its upper left quarter.
media::FramePtr cornerOfLight() {
  auto frame = std::make_shared<media::FrameBuffer>(640, 360, 0);
  // 235 and 16 are white and black in video range, and 128 in both colour planes means no colour.
  // Rows are stepped by the stride, which may be longer than the width. The colour planes have
  // half the height, 180 rows.
  for (int y = 0; y < 360; ++y)
    for (int x = 0; x < 640; ++x) frame->data(0)[y * frame->stride[0] + x] = x < 320 && y < 180 ? 235 : 16;
  for (const int colour : {1, 2}) std::memset(frame->data(colour), 128, frame->stride[colour] * 180);
  return frame;
}

class Zoom : public testing::Test {
 protected:
  // Waits until some light is seen, so that no test measures a window without its first picture.
  // The window has the size of the frame, so at zoom 1 the picture fills it without bars.
  Zoom() {
    setUpScreens("en");
    track->push(cornerOfLight());
    view->setTrack(track);
    window = driver::open(view->root(), {640, 360});
    waitFor([&] { return shareOfLight() > 0; });
  }
  ~Zoom() override { gtk_widget_destroy(window); }

  // The picture is grey, so one byte of the four in a pixel tells how light it is. Unmagnified,
  // 320 * 180 of 640 * 360 pixels are light, which is .25.
  double shareOfLight() const {
    driver::settle();
    cairo_surface_t* picture = driver::picture(window);
    const auto* pixels = cairo_image_surface_get_data(picture);
    const int stride = cairo_image_surface_get_stride(picture), height = cairo_image_surface_get_height(picture),
              width = cairo_image_surface_get_width(picture);
    int light = 0;
    for (int y = 0; y < height; ++y)
      for (int x = 0; x < width; ++x) light += pixels[y * stride + 4 * x] > 128;
    cairo_surface_destroy(picture);
    return double(light) / width / height;
  }

  const std::shared_ptr<media::VideoTrack> track = media::VideoTrack::create("corner");
  VideoView* view = new VideoView({.fit = [](double, double) { return VideoView::Fit::contain; }});
  GtkWidget* window;
};

TEST_F(Zoom, KeepsWhatIsUnderThePointer) {
  EXPECT_NEAR(shareOfLight(), .25, .01);
  // Around the upper left corner the light quarter grows from 320 by 180 to 640 by 360 and fills
  // the window.
  view->zoomBy(2, 0, 0);
  EXPECT_NEAR(shareOfLight(), 1, .01);
  // Zoomed out around another point than before, the picture still has to fit the window exactly
  // again.
  view->zoomBy(.5, 100, 100);
  EXPECT_NEAR(shareOfLight(), .25, .01);
  // Around the middle one sees 160 to 480 across and 90 to 270 down. Half of each is light, so the
  // share is .25 again.
  view->zoomBy(2, 320, 180);
  EXPECT_NEAR(shareOfLight(), .25, .01);
  // At zoom 2 this moves the picture by 80 and 45 of its own pixels, so one sees 80 to 400 and 45
  // to 225. Light are 240 of 320 and 135 of 180: .75 * .75 = .5625.
  view->drag(160, 90);  // to the right and down: more of the upper left is seen
  EXPECT_NEAR(shareOfLight(), .5625, .02);
}

TEST_F(Zoom, NeverLeavesThePicture) {
  view->zoomBy(100, 320, 180);  // four times at most
  // Far more than there is to move, so the view has to stop at the upper left corner, where
  // everything is light, and then at the lower right one, where everything is dark.
  view->drag(5000, 5000);
  EXPECT_NEAR(shareOfLight(), 1, .01);
  view->drag(-5000, -5000);
  EXPECT_NEAR(shareOfLight(), 0, .01);
  // Zooming out ends where the whole picture fits, however small the factor.
  view->zoomBy(.001, 0, 0);
  EXPECT_NEAR(shareOfLight(), .25, .01);
}

// As a shared screen on which nothing moves any more, or somebody who has just turned the camera off.
TEST(VideoView, EndsWithTheLastPictureHoweverTheyCome) {
  setUpScreens("en");
  const auto track = media::VideoTrack::create("grey");
  auto* view = new VideoView({});
  view->setTrack(track);
  GtkWidget* window = driver::open(view->root(), {200, 112});  // small ones don't look for pictures in every frame
  const auto light = [&] {
    cairo_surface_t* picture = driver::picture(view->root());
    const int middle = cairo_image_surface_get_data(picture)[56 * cairo_image_surface_get_stride(picture) + 4 * 100];
    cairo_surface_destroy(picture);
    return middle;
  };
  // Goes on from round to round, so each last picture is lighter than any before it. Over all
  // rounds it rises by 5 * 8 * 4 = 160 to 176, which stays within video range.
  int shade = 16;
  for (const auto pause : {0ms, 3ms, 17ms, 34ms, 500ms}) {
    for (const int count : {1, 2, 5}) {
      // The starting shade is copied, because shade itself is changed below while the thread runs.
      // The thread is joined at the end of each round, so frames of two rounds never mix.
      const std::jthread camera([&, first = shade] {
        for (int i = 1; i <= count; ++i) {
          std::this_thread::sleep_for(pause);
          auto frame = std::make_shared<media::FrameBuffer>(640, 360, 0);
          std::memset(frame->data(0), first + 4 * i, 640 * 360);
          for (const int colour : {1, 2}) std::memset(frame->data(colour), 128, 320 * 180);
          track->push(frame);
        }
      });
      shade += 4 * count;
      // From video range to the full range of the screen: a shade of 20 becomes 4 * 255 / 219 = 4.
      // Neighbouring shades end up more than 4 apart, so a tolerance below 3 tells the last
      // picture from the one before it.
      const int expected = (shade - 16) * 255 / 219;
      EXPECT_TRUE(waitFor([&] { return std::abs(light() - expected) < 3; }))
          << "the last of " << count << ", one in " << pause.count() << " ms";
    }
  }
  gtk_widget_destroy(window);
}

// A finger that touches it has come from elsewhere.
TEST(EnlargedPicture, StaysWhereItIsTouchedAndFollowsADrag) {
  setUpScreens("en");
  auto* screen = new ScreenShareView;
  const ui::El shared = ui::El(gtk_event_box_new()).add(screen->root());
  screen->zoomWith(shared);
  screen->show(*sharing(meeting({{.name = "Ann"}, {.name = "Bob"}})[1], sharedScreen()));
  auto* photo = new ZoomedPicture([](int) {}, {.least = 1, .most = 4});
  const Picture corner(gdk_pixbuf_new(GDK_COLORSPACE_RGB, false, 8, 640, 360), g_object_unref);
  gdk_pixbuf_fill(corner.get(), 0xFFFFFFFF);
  // Shares its pixels with corner, so filling it paints a black patch of 40 by 60 into the white
  // picture, around its middle at 320, 180.
  const Picture part(gdk_pixbuf_new_subpixbuf(corner.get(), 300, 150, 40, 60), g_object_unref);
  gdk_pixbuf_fill(part.get(), 0x000000FF);
  photo->show(corner);

  for (const ui::El& view : {shared, photo->root()}) {
    GtkWidget* window = driver::open(view, {640, 360});
    const auto seen = [&] {
      driver::settle();
      cairo_surface_t* picture = driver::picture(window);
      const std::string pixels(reinterpret_cast<const char*>(cairo_image_surface_get_data(picture)),
                               360 * cairo_image_surface_get_stride(picture));
      cairo_surface_destroy(picture);
      return pixels;
    };
    const std::string whole = seen();
    double x = 320, y = 180;
    // One step of the wheel in the middle magnifies the view first, so that there is something to
    // drag.
    driver::send(GDK_SCROLL, driver::hit(gtk_widget_get_window(window), x, y), [&](GdkEvent* event) {
      event->scroll.direction = GDK_SCROLL_UP, event->scroll.x = x, event->scroll.y = y;
    });
    ASSERT_TRUE(waitFor([&] { return seen() != whole; }));
    std::string before = seen();
    // The finger doesn't move at either place. If the second touch were taken as a drag from the
    // first, the picture would jump by 200 pixels.
    for (const auto& place : {std::pair(200., 200.), std::pair(400., 100.)}) {
      driver::swipe(window, place, place, driver::nextPress());
      // Compared within EXPECT_TRUE, since EXPECT_EQ would print both pictures, some 900,000 bytes
      // each, when they differ.
      EXPECT_TRUE(seen() == before);
    }
    driver::swipe(window, {200, 200}, {220, 200}, driver::nextPress());
    EXPECT_TRUE(waitFor([&] { return seen() != before; }));
    gtk_widget_destroy(window);
  }
}

}  // namespace
}  // namespace app
