#include "ui/widgets/common/app_toast.h"

#include <algorithm>

using namespace ui;

namespace app {

constexpr int kMaxWidth = 420;
constexpr int kEdge = 16;

static Timer timer;
static std::function<void()> closeCurrent;

void showAppToast(GtkWidget* context, const std::string& message,
                  std::chrono::milliseconds duration) {
  if (appToastsSuppressed) return;
  hideAppToast();
  Layers& layers = Layers::of(context);
  closeCurrent = layers.closeNext();
  const El toast = paragraph(message, "toast").id("toast").role(ATK_ROLE_NOTIFICATION).centered();
  auto place = [offset = appToastBottomOffset](Size window, El toast) -> Rect {
    const Size size = measure(toast, std::min(kMaxWidth, window.width - 2 * kEdge));
    return {(window.width - size.width) / 2, window.height - offset - size.height, size.width,
            size.height};
  };
  layers.open({.content = toast, .place = place, .fades = false});
  g_signal_emit_by_name(gtk_widget_get_accessible(toast), "announcement", message.c_str());
  timer.start(duration, hideAppToast);
}

void hideAppToast() {
  timer.stop();
  if (const auto close = std::exchange(closeCurrent, nullptr)) close();
}

}  // namespace app
