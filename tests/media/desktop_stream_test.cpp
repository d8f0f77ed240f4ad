/*
 * Tests that a shared window is shown on after a change of size, and without its shadow. Window
 * plays the desktop: it offers a PipeWire stream and draws into it by a timer, on the thread of
 * its own loop. The test changes it through resize() and show(), which take the loop's lock, and
 * hands a connection and the node's id to DesktopStream. What arrives on the track is then
 * compared with the size expected. The id is known only after the stream's first pause, so the
 * tests wait for it before they connect.
 */
#include "media/capture/desktop_stream.h"

#include <gtest/gtest.h>
#include <pipewire/pipewire.h>
#include <spa/param/video/format-utils.h>

#include <atomic>
#include <mutex>

#include "desktop.h"

namespace {

/// A rectangle in one colour, alpha first.
struct Area {
  // draw() doesn't clip, so an area has to lie inside the picture, which is 40x30 unless resized.
  // Later areas cover earlier ones.
  int x, y, width, height;
  uint32_t colour;
};
constexpr uint32_t kWhite = 0xffffffff, kShadow = 0x90000000, kNothing = 0;

/// The pictures of a shared window, as desktops on Wayland send them. In a new size, KDE sends none before the stream
/// was paused. Sway takes a moment, and if the stream is paused meanwhile, it sends none.
class Window {
 public:
  explicit Window(bool asKde) : asKde_(asKde) {
    pw_init(nullptr, nullptr);
    loop_ = pw_thread_loop_new("window", nullptr);
    context_ = pw_context_new(pw_thread_loop_get_loop(loop_), nullptr, 0);
    static const pw_stream_events events = {
        .version = PW_VERSION_STREAM_EVENTS,
        .state_changed =
            [](void* self, pw_stream_state, pw_stream_state now, const char*) {
              if (now == PW_STREAM_STATE_PAUSED) static_cast<Window*>(self)->onPaused();
            },
        .param_changed =
            [](void* self, uint32_t id, const spa_pod* format) {
              // PipeWire also calls this without a format, when the former one is cleared. Buffers
              // can be asked for only once there is one.
              if (format && id == SPA_PARAM_Format) static_cast<Window*>(self)->askForMemory();
            },
    };
    pw_properties* about = pw_properties_new(PW_KEY_MEDIA_CLASS, "Stream/Output/Video", nullptr);
    stream_ = pw_stream_new(pw_context_connect(context_, nullptr, 0), "window", about);
    pw_stream_add_listener(stream_, &listener_, &events, this);
    tellSize([this](const spa_pod* format) {
      // As the driver, the window sets the pace itself, with the timer below. Mapped buffers are
      // what lets draw() write through data.data.
      const auto flags = pw_stream_flags(PW_STREAM_FLAG_DRIVER | PW_STREAM_FLAG_MAP_BUFFERS);
      pw_stream_connect(stream_, PW_DIRECTION_OUTPUT, PW_ID_ANY, flags, &format, 1);
    });
    const auto draw = [](void* self, uint64_t) { static_cast<Window*>(self)->draw(); };
    spa_source* timer = pw_loop_add_timer(pw_thread_loop_get_loop(loop_), draw, this);
    // 20 ms, so 50 times a second. quiet_ is counted in these steps.
    timespec often{0, 20'000'000};
    pw_loop_update_timer(pw_thread_loop_get_loop(loop_), timer, &often, &often, false);
    pw_thread_loop_start(loop_);
  }
  ~Window() {
    // First of all, so that no callback runs any more while the things it uses are destroyed.
    pw_thread_loop_stop(loop_);
    pw_stream_destroy(stream_);
    pw_context_destroy(context_);
    pw_thread_loop_destroy(loop_);
  }
  Window(const Window&) = delete;

  void resize(int width) {
    pw_thread_loop_lock(loop_);
    width_ = width;
    // Set before the new size is told, so no picture slips out in between. For sway, five steps of
    // the timer are about 100 ms; for KDE only a pause ends the wait.
    quiet_ = asKde_ ? kForever : 5;
    tellSize([this](const spa_pod* format) { pw_stream_update_params(stream_, &format, 1); });
    pw_thread_loop_unlock(loop_);
  }
  /// As GNOME does it: in a picture as large as the screen, and with the size that it tells.
  void show(std::vector<Area> areas, spa_rectangle told) {
    pw_thread_loop_lock(loop_);
    areas_ = std::move(areas), told_ = told;
    pw_thread_loop_unlock(loop_);
  }
  /// A connection, as the portal gives one.
  int connect() {
    pw_thread_loop_lock(loop_);
    // Takes the socket out of a connection made just for this. Whoever gets it has to close it.
    const int fd = pw_core_steal_fd(pw_context_connect(context_, nullptr, 0));
    pw_thread_loop_unlock(loop_);
    return fd;
  }

  // Atomic because the loop's thread writes it and the test's thread reads it.
  std::atomic<unsigned> node = PW_ID_ANY;

 private:
  static constexpr int kHeight = 30, kForever = 1'000'000;

  // The format lies in memory on this stack, so tell has to use it before it returns and mustn't
  // keep the pointer.
  void tellSize(const std::function<void(const spa_pod*)>& tell) const {
    uint8_t memory[512];
    spa_pod_builder builder = SPA_POD_BUILDER_INIT(memory, sizeof memory);
    // The format names no alpha, yet the pictures carry one in the highest byte of each pixel.
    spa_video_info_raw format{.format = SPA_VIDEO_FORMAT_BGRx, .size = {uint32_t(width_), kHeight}};
    format.framerate = {0, 1};  // a picture whenever something has changed
    tell(spa_format_video_raw_build(&builder, SPA_PARAM_EnumFormat, &format));
  }
  // Follows the width of the moment: 40 pixels make rows of 160 bytes and 4800 bytes in all.
  // Without the crop entry there would be no place in the buffer for the size that show() tells.
  void askForMemory() const {
    uint8_t memory[512];
    spa_pod_builder builder = SPA_POD_BUILDER_INIT(memory, sizeof memory);
    const void* wanted[] = {
        spa_pod_builder_add_object(&builder, SPA_TYPE_OBJECT_ParamBuffers, SPA_PARAM_Buffers, SPA_PARAM_BUFFERS_buffers,
                                   SPA_POD_Int(4), SPA_PARAM_BUFFERS_size, SPA_POD_Int(4 * width_ * kHeight),
                                   SPA_PARAM_BUFFERS_stride, SPA_POD_Int(4 * width_)),
        spa_pod_builder_add_object(&builder, SPA_TYPE_OBJECT_ParamMeta, SPA_PARAM_Meta, SPA_PARAM_META_type,
                                   SPA_POD_Id(SPA_META_VideoCrop), SPA_PARAM_META_size,
                                   SPA_POD_Int(sizeof(spa_meta_region))),
    };
    pw_stream_update_params(stream_, reinterpret_cast<const spa_pod**>(wanted), std::size(wanted));
  }
  void onPaused() {
    node = pw_stream_get_node_id(stream_);
    // The same pause has opposite effects: it lets KDE draw again and silences sway for good, as
    // kForever steps are more than five hours. Without a change of size under way, quiet_ is 0 and
    // a pause alters nothing.
    if (quiet_) quiet_ = asKde_ ? 0 : kForever;
  }
  void draw() {
    // With quiet_ at 5, four steps end here and the fifth brings it to 0 and draws. At 0 it isn't
    // counted down any further.
    if (quiet_ && --quiet_) return;
    pw_buffer* const picture = pw_stream_dequeue_buffer(stream_);
    if (!picture) return;
    const spa_data& data = picture->buffer->datas[0];
    *data.chunk = {.size = uint32_t(4 * width_ * kHeight), .stride = 4 * width_};
    auto* const pixels = static_cast<uint32_t*>(data.data);
    std::fill_n(pixels, width_ * kHeight, kNothing);
    for (const Area& area : areas_)
      for (int y = area.y; y < area.y + area.height; ++y)
        std::fill_n(pixels + width_ * y + area.x, area.width, area.colour);
    void* const part = spa_buffer_find_meta_data(picture->buffer, SPA_META_VideoCrop, sizeof(spa_meta_region));
    // Until show() is called this says 0x0, and the first test still expects the full width.
    if (part) static_cast<spa_meta_region*>(part)->region = {{0, 0}, told_};
    pw_stream_queue_buffer(stream_, picture);
  }

  const bool asKde_;
  int width_ = 40, quiet_ = 0;  // pictures that it still leaves out
  std::vector<Area> areas_;
  spa_rectangle told_{};
  pw_thread_loop* loop_;
  pw_context* context_;
  pw_stream* stream_;
  spa_hook listener_{};
};

// The two desktops ask for opposite things. KDE sends nothing in the new size until the stream is
// paused, and sway nothing more if it is paused within the first 100 ms. So the stream has to be
// paused, but not at once.
TEST(DesktopStream, AWindowIsShownOnInANewSize) {
  Desktop::start();
  for (const bool asKde : {true, false}) {
    Window window(asKde);
    ASSERT_TRUE(waitFor([&] { return window.node != PW_ID_ANY; }));
    std::atomic<int> width = 0;
    const auto track = media::VideoTrack::create("screen");
    const auto tap = track->tap([&](const media::FramePtr& frame) { width = frame->width; });
    // Declared last, so it ends before the tap, the track and the window that it works with.
    const media::DesktopStream stream(window.connect(), window.node, 15, track, {}, {});
    EXPECT_TRUE(waitFor([&] { return width == 40; }));
    window.resize(60);
    EXPECT_TRUE(waitFor([&] { return width == 60; })) << (asKde ? "KDE" : "sway");
  }
}

TEST(DesktopStream, GnomesWindowIsShownWholeAndWithoutItsShadow) {
  Desktop::start();
  Window window(false);
  ASSERT_TRUE(waitFor([&] { return window.node != PW_ID_ANY; }));
  std::mutex mutex;
  media::FramePtr last;
  const auto track = media::VideoTrack::create("screen");
  const auto tap = track->tap([&](const media::FramePtr& frame) {
    const std::scoped_lock lock(mutex);
    last = frame;
  });
  const media::DesktopStream stream(window.connect(), window.node, 15, track, {}, {});
  const auto shows = [&](int width, int height) {
    return waitFor([&] {
      const std::scoped_lock lock(mutex);
      // The size alone wouldn't do: the first pixel has to be white too, which it isn't if the cut
      // is off and begins in the shadow.
      return last && last->width == width && last->height == height && last->plane[0][0] > 200;  // white
    });
  };
  // The content leaves two pixels of shadow on each side: 26 - 4 = 22 wide and 20 - 4 = 16 high.
  const Area shadow{0, 0, 26, 20, kShadow}, content{2, 2, 22, 16, kWhite};
  window.show({shadow, content}, {26, 20});
  EXPECT_TRUE(shows(22, 16)) << "as large as told";
  // The size told, 20x16, is smaller than the content, so cutting to it would lose a part of the
  // window.
  window.show({{0, 0, 33, 27, kShadow}, {2, 2, 29, 23, kWhite}}, {20, 16});
  EXPECT_TRUE(shows(29, 23)) << "larger than told, on a screen with a fractional scale";
  // The pointer reaches from x = 22 to 28, past the content, which ends at 24, and past the
  // shadow, which ends at 26. It mustn't make the window wider.
  window.show({shadow, content, {22, 9, 6, 3, kWhite}}, {26, 20});
  EXPECT_TRUE(shows(22, 16)) << "the pointer over its edge";
  // The second glass has the very value of kShadow, so colour alone can't tell them apart. Here a
  // white bar runs along the whole top edge, and nothing may be cut off.
  for (const uint32_t glass : {0x20101010u, 0x90000000u}) {
    window.show({{0, 0, 30, 20, glass}, {0, 0, 30, 3, kWhite}, {4, 6, 18, 10, kWhite}}, {30, 20});
    EXPECT_TRUE(shows(30, 20)) << "a terminal that one can see through";
    // Back to the other size in between; otherwise the last frame would still be 30x20, and the
    // next glass would pass before it was even drawn.
    window.show({shadow, content}, {26, 20});
    EXPECT_TRUE(shows(22, 16));
  }
}

}  // namespace
