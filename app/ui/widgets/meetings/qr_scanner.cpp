/*
 * Shows the camera's picture over the whole window until a code with a meeting id is seen or the
 * user closes it. Frames come in through the tap, which keeps just the newest in `latest_` under
 * the mutex; `read()` takes it from there about every 100 ms, decodes it in the background and
 * closes the page with the code's text. Beside this, the list of cameras drives `choose()`, which
 * settles on a device in `used_` and leaves the switching to `open()`. The button for the next
 * camera takes the same way through `open()`.
 */
#include "ui/widgets/meetings/qr_scanner.h"

#include <mutex>

#include "core/utils/deep_link_utils.h"
#include "media/capture/camera.h"
#include "media/codes.h"
#include "services/device_service.h"
#include "ui/theme/app_colors.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/room/room_action.h"
#include "ui/widgets/room/stage/video_view.h"

using namespace ui;

namespace app {

namespace {

/// Darkens all but the square where the code belongs.
class Viewfinder : public Custom {
 protected:
  void draw(cairo_t* cr, Size size) override {
    constexpr double kSide = 270, kMark = 28;
    // The top left corner of the square, which sits 30 above the middle. A window of 800 by 600
    // gives x = 265 and y = 135.
    const double x = (size.width - kSide) / 2, y = (size.height - kSide) / 2 - 30;
    // With the even-odd rule, the rounded square inside the outer rectangle counts as a hole, so
    // one fill darkens everything around it and leaves the picture clear there.
    cairo_set_fill_rule(cr, CAIRO_FILL_RULE_EVEN_ODD);
    cairo_rectangle(cr, 0, 0, size.width, size.height);
    roundedPath(cr, x, y, kSide, kSide, 12);
    cairo_set_source_rgba(cr, 0, 0, 0, .54);
    cairo_fill(cr);

    const Color accent = AppColors::primary();
    roundedPath(cr, x, y, kSide, kSide, 12);
    cairo_set_source_rgba(cr, (accent >> 16 & 255) / 255., (accent >> 8 & 255) / 255., (accent & 255) / 255., .6);
    cairo_set_line_width(cr, 2);
    cairo_stroke(cr);

    // Each corner gets an L: from 28 along the horizontal edge to the corner, then 28 along the
    // vertical one. At the top left that is (x + 28, y), (x, y), (x, y + 28). The four are
    // gathered in one path and stroked together below.
    for (const auto& [left, top] : {std::pair(true, true), {false, true}, {true, false}, {false, false}}) {
      const double cornerX = left ? x : x + kSide, cornerY = top ? y : y + kSide;
      cairo_move_to(cr, cornerX + (left ? kMark : -kMark), cornerY);
      cairo_line_to(cr, cornerX, cornerY);
      cairo_line_to(cr, cornerX, cornerY + (top ? kMark : -kMark));
    }
    cairo_set_source_rgb(cr, 1, 1, 1);
    cairo_set_line_width(cr, 4);
    cairo_set_line_cap(cr, CAIRO_LINE_CAP_ROUND);
    cairo_stroke(cr);
  }
};

class QrScannerPage : public Component {
 public:
  explicit QrScannerPage(Close<std::string> close) : close_(std::move(close)) {
    switch_ = iconButton("cameraswitch", texts.meeting_qrSwitchCamera, "", [this] { useNext(); }).id("next-camera");
    const El closeButton =
        iconButton("close", texts.commonClose, "", [this] { close_(std::nullopt); }).id("close-scanner");
    const El bar = row(12, {closeButton, text(texts.meeting_qrScanTitle, "subtitle").expand(), switch_});
    const El hint = El(paragraph(texts.meeting_qrPointCamera, "scanner-hint").centered()).align(kCenter, kEnd);
    failure_ =
        El(paragraph("", "scanner-failure").centered()).role(ATK_ROLE_ALERT).id("scanner-failure").visible(false);
    auto* layers = new Custom;
    layers->root().add({video_->root(), make<Viewfinder>(), El(failure_).align(kCenter, kCenter),
                        bar.css("scanner-bar").align(kFill, kStart), hint});
    setRoot(layers->root().css("dark scanner").role(ATK_ROLE_DIALOG).label(texts.meeting_qrScanTitle).id("scanner"));
    video_->setTrack(camera_.track());
    watch(root(), cameras_, [this](const DeviceList& cameras) { choose(cameras); });
    spawn(read());
  }

 private:
  // Keeps the camera in use while it is still listed, so plugging in another one doesn't interrupt
  // the scan. Otherwise the default is taken; if there is none, or it isn't in the list, `used_`
  // becomes empty and `open()` turns the camera off.
  void choose(const DeviceList& cameras) {
    switch_.visible(cameras.size() > 1);
    if (used_ && std::ranges::count(cameras, *used_)) return;
    const auto id = DeviceService::defaultCameraDeviceId(cameras);
    const auto found = id ? std::ranges::find(cameras, *id, &Device::id) : cameras.end();
    used_ = found == cameras.end() ? std::nullopt : std::optional(*found);
    spawn(open());
  }
  void useNext() {
    const DeviceList& cameras = cameras_->state();
    const auto now = std::ranges::find(cameras, used_->id, &Device::id);
    // Goes round: with A, B and C, the one after C is A. A camera that has left the list also
    // leads to the first.
    used_ = now == cameras.end() || now + 1 == cameras.end() ? cameras.front() : *(now + 1);
    spawn(open());
  }
  Task<void> open() {
    // Runs before each attempt, so it also hides the failure of the camera tried before.
    failure_.text(texts.room_deviceNotFound).visible(!used_);
    if (!used_) co_return camera_.turnOff();
    // A copy, because `used_` can change while the camera is being turned on. The comparison below
    // then drops an error of a camera that is no longer wanted.
    const Device device = *used_;
    try {
      co_await camera_.turnOn(device);
    } catch (const media::DeviceError& error) {
      if (used_ == device) fail(error);
    }
  }
  void fail(const media::DeviceError& error) {
    failure_.text(deviceErrorText(error, texts.settings_cameraPreviewUnavailable)).visible(true);
  }

  // Ends with the first code that holds a meeting id; a picture without one just leads to the next
  // round.
  Task<void> read() {
    while (true) {
      co_await sleepFor(100ms);
      const auto frame = [this] {
        const std::lock_guard lock(mutex_);
        // Leaving null behind keeps a frame from being decoded twice. The lock is held for this
        // exchange alone, so the tap never waits for the decoding.
        return std::exchange(latest_, nullptr);
      }();
      if (!frame) continue;
      for (const auto& code : co_await inBackground([frame] { return media::codesIn(*frame); })) {
        // A missing id and an empty one are treated alike. What is handed on is the whole text of
        // the code, not the id taken from it.
        if (DeepLinkUtils::extractMeetingId(code).value_or("").empty()) continue;
        camera_.turnOff();
        co_return close_(code);
      }
    }
  }

  const Close<std::string> close_;
  const std::shared_ptr<DeviceLists::Notifier> cameras_ = videoInputDevicesProvider();
  std::optional<Device> used_;
  media::Camera camera_{[this](const media::DeviceError& error) { fail(error); }, "scanner"};
  VideoView* const video_ = new VideoView({});
  El switch_, failure_;
  std::mutex mutex_;
  media::FramePtr latest_;
  // Declared last so that it is set up after the camera, the mutex and the frame, and destroyed
  // before them: its callback uses the latter two. A newer frame replaces one that hasn't been
  // read, so slow decoding skips frames instead of queueing them.
  media::Tap tap_ = camera_.track()->tap([this](const media::FramePtr& frame) {
    const std::lock_guard lock(mutex_);
    latest_ = frame;
  });
};

}  // namespace

Task<std::optional<std::string>> scanMeetingCode(GtkWidget* context) {
  const auto build = [](Close<std::string> close) { return make<QrScannerPage>(std::move(close)); };
  const auto whole = [](Size window, El) { return Rect{0, 0, window.width, window.height}; };
  co_return co_await ask<std::string>(context, build, {.place = whole, .barrier = "dim"});
}

}  // namespace app
