/*
 * Shows short messages near the bottom of the window, one at a time for the whole program. They
 * share one passing layer, so that a new message first hides the one before. How high a toast
 * stands is looked up in the open page. It goes when its time is up or, if it has none, after it
 * has been seen.
 */
#include "ui/widgets/common/app_toast.h"

#include <algorithm>

#include "toolkit/widgets/long_text.h"
#include "ui/widgets/common/once_seen.h"

using namespace ui;

namespace app {

constexpr int kMaxWidth = 420;
constexpr int kEdge = 16;
constexpr int kMostLines = 6;

static PassingLayer current;

constexpr const char* kDistance = "toasts-above";

void setToastsAbove(El page, int distance) {
  g_object_set_data_full(page.as<GObject>(), kDistance, new int(distance),
                         [](gpointer data) { delete static_cast<int*>(data); });
}

/// The open page lies in the window's stacks of pages, and has its own distance if it has set one.
static int distanceIn(GtkWidget* page) {
  constexpr int kUsual = 24;
  if (!page) return kUsual;
  // A distance set on a page wins over those of what lies within. Otherwise the search goes down
  // through visible stack pages and bins, and another kind of widget ends it with the usual 24.
  if (const auto* own = static_cast<int*>(g_object_get_data(G_OBJECT(page), kDistance))) return *own;
  if (GTK_IS_STACK(page)) return distanceIn(gtk_stack_get_visible_child(GTK_STACK(page)));
  return GTK_IS_BIN(page) ? distanceIn(El(page).child()) : kUsual;
}

/// Null where none are shown.
static El show(GtkWidget* context, const std::string& message, std::optional<std::chrono::milliseconds> duration) {
  const El window = Layers::of(context).root();
  if (distanceIn(window) == kNoToasts) return {};
  const El toast = inLines(kMostLines, paragraph(message, "toast")).id("toast").role(ATK_ROLE_NOTIFICATION).centered();
  auto place = [window](Size area, El toast) -> Rect {
    // A window 360 wide leaves the toast 328; from 452 on it gets no more than 420.
    const Size size = measure(toast, std::min(kMaxWidth, area.width - 2 * kEdge));
    return {(area.width - size.width) / 2, area.height - distanceIn(window) - size.height, size.width, size.height};
  };
  current.show(context, {.content = toast, .place = place, .fades = false}, duration);
  return toast;
}

void showAppToast(GtkWidget* context, const std::string& message, std::chrono::milliseconds duration) {
  show(context, message, duration);
}

void showAppToastUntilSeen(GtkWidget* context, const std::string& message) {
  if (const El toast = show(context, message, std::nullopt)) onceSeen(toast, std::chrono::seconds(3), hideAppToast);
}

void hideAppToast() { current.hide(); }
bool isAppToastShown() { return current.isShown(); }

void PassingLayer::show(GtkWidget* context, Layer layer, std::optional<std::chrono::milliseconds> duration) {
  hide();
  Layers& layers = Layers::of(context);
  // Taken before open(), since it is for the layer that is opened next.
  close_ = layers.closeNext();
  layers.open(std::move(layer));
  // Without a duration the layer stays until hide() is called.
  if (duration) timer_.start(*duration, [this] { hide(); });
}

void PassingLayer::hide() {
  timer_.stop();
  // close_ is emptied before the call, so a hide() from within it, or a later one, finds nothing
  // to close.
  if (const auto close = std::exchange(close_, nullptr)) close();
}

}  // namespace app
