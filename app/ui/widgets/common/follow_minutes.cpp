#include "ui/widgets/common/follow_minutes.h"

namespace app {

using namespace std::chrono;

namespace {

/// Looks every second, because the clock may be set and the computer may sleep.
struct Follower {
  std::function<void(system_clock::time_point)> show;
  sys_time<minutes> minute;
  Timer nextSecond;

  void look() {
    nextSecond.start(1s, [this] { look(); });
    const auto now = system_clock::now();
    if (const auto current = floor<minutes>(now); current != minute) {
      minute = current;
      show(now);
    }
  }
};

}  // namespace

void followMinutes(GtkWidget* widget, std::function<void(system_clock::time_point)> show) {
  const auto follower = std::make_shared<Follower>(std::move(show));
  follower->look();
  ui::on(widget, "map", [follower] { follower->look(); });
  for (const char* gone : {"unmap", "destroy"}) ui::on(widget, gone, [follower] { follower->nextSecond.stop(); });
}

}  // namespace app
