#include "ui/widgets/common/app_toast.h"

#include <algorithm>

using namespace ui;

namespace app {

constexpr int kMaxWidth = 420;
constexpr int kEdge = 16;

static PassingLayer current;

void showAppToast(GtkWidget* context, const std::string& message, std::chrono::milliseconds duration) {
  if (appToastsSuppressed) return;
  const El toast = paragraph(message, "toast").id("toast").role(ATK_ROLE_NOTIFICATION).centered();
  auto place = [](Size window, El toast) -> Rect {
    const Size size = measure(toast, std::min(kMaxWidth, window.width - 2 * kEdge));
    return {(window.width - size.width) / 2, window.height - appToastBottomOffset - size.height, size.width,
            size.height};
  };
  current.show(context, {.content = toast, .place = place, .fades = false}, duration);
}

void hideAppToast() { current.hide(); }

void PassingLayer::show(GtkWidget* context, Layer layer, std::optional<std::chrono::milliseconds> duration) {
  hide();
  Layers& layers = Layers::of(context);
  close_ = layers.closeNext();
  layers.open(std::move(layer));
  if (duration) timer_.start(*duration, [this] { hide(); });
}

void PassingLayer::hide() {
  timer_.stop();
  if (const auto close = std::exchange(close_, nullptr)) close();
}

}  // namespace app
