// Sits in a room with camera and microphone, hears everybody and converts every picture for
// drawing, as a meeting's page does. Prints what arrives. usage: bench-room URL TOKEN
#include <cmath>
#include <cstdio>
#include <map>

#include "media/capture/camera.h"
#include "media/capture/microphone.h"
#include "media/memory.h"
#include "media/playout/speakers.h"
#include "media/room.h"
#include "media/view.h"

using namespace std::chrono_literals;
using media::Device;
using media::Source;

namespace {

class Bench {
 public:
  app::Task<void> join(std::string url, std::string token) {
    co_await app::sleepFor(500ms);  // as somebody who comes from the lobby
    start_ = g_get_monotonic_time();
    auto joining = app::start(room_->connect(std::move(url), std::move(token)));
    app::spawn(open());  // meanwhile
    co_await joining;
    std::printf("%.3f s: connected\n", seconds());
    app::spawn(room_->publish(Source::microphone, microphone_.track()));
    co_await room_->publish(Source::camera, camera_.track(),
                            {.width = 640, .height = 360, .maxBitrate = 800'000, .simulcast = false});
  }

  void report() { std::printf("%.1f s: %d pictures\n", seconds(), pictures_.exchange(0)); }

 private:
  app::Task<void> open() {
    const media::Devices devices([] {}, true);
    const auto speakers = devices.list(Device::Kind::speaker);
    if (!speakers.empty()) app::spawn(speakers_->use(speakers.front()));
    co_await microphone_.use(devices.list(Device::Kind::microphone).back());
    app::spawn(camera_.turnOn(devices.list(Device::Kind::camera).back(), {.width = 640, .height = 360}));
    co_await microphone_.turnOn();
  }

  void show() {
    int count = 0;
    for (const auto& who : room_->participants())
      if (!who->isLocal && who->find(Source::camera)) ++count;
    const int columns = std::ceil(std::sqrt(count));
    for (const auto& who : room_->participants()) {
      if (who->isLocal) continue;
      for (const auto& publication : who->publications) {
        room_->want(publication.sid, true);
        if (!publication.video) continue;
        auto& view = views_[publication.sid];
        if (!view)
          view = std::make_unique<media::View>(publication.video, [this] {
            if (!seen_.exchange(true)) std::printf("%.3f s: first picture\n", seconds());
            ++pictures_;
          });
        view->setArea({.width = 1280 / columns, .height = 720 / columns});
      }
    }
  }

  double seconds() const { return (g_get_monotonic_time() - start_) / 1e6; }

  gint64 start_ = g_get_monotonic_time();
  std::atomic<bool> seen_ = false;
  std::atomic<int> pictures_ = 0;
  std::shared_ptr<media::Processing> processing_ = std::make_shared<media::Processing>();
  media::Camera camera_{[](const auto&) {}};
  media::Microphone microphone_{processing_, [](const auto&) {}};
  std::shared_ptr<media::Speakers> speakers_ = std::make_shared<media::Speakers>(processing_, [](const auto&) {});
  std::map<std::string, std::unique_ptr<media::View>> views_;
  std::shared_ptr<media::Room> room_ = media::Room::create({.changed = [this] { show(); }}, speakers_);
};

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3) return std::fputs("usage: bench-room URL TOKEN\n", stderr), 2;
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  media::keepMemoryTogether();  // as the client does
  Bench bench;
  app::spawn(bench.join(argv[1], argv[2]));
  g_timeout_add_seconds(1, [](gpointer data) -> gboolean { return static_cast<Bench*>(data)->report(), TRUE; }, &bench);
  g_main_loop_run(g_main_loop_new(nullptr, false));
}
