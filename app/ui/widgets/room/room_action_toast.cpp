#include "ui/widgets/room/room_action_toast.h"

using namespace ui;

namespace app {

constexpr int kMaxWidth = 400;
constexpr int kEdge = 16;

static PassingLayer current;

void showRoomActionToast(GtkWidget* context, const RoomActionToast& toast) {
  const auto add = [asker = WidgetMark(context)](El row, const std::string& label, const char* css,
                                                 const Action& action) {
    if (label.empty()) return;
    const El control = button(label, css, [asker, action] {
      const auto [page, chosen] = std::pair(asker, action);  // the toast takes its buttons along
      hideRoomActionToast();
      if (page.get()) chosen();
    });
    row.add(control.enabled(bool(action)));
  };
  const El content =
      row(10, {paragraph(toast.message).expand()}).css("room-toast").id("room-toast").role(ATK_ROLE_NOTIFICATION);
  add(content, toast.secondaryLabel, "toast-action", toast.onSecondary);
  add(content, toast.primaryLabel, "toast-action primary", toast.onPrimary);
  auto place = [](Size window, El content) -> Rect {
    const Size size = measure(content, std::min(kMaxWidth, window.width - 2 * kEdge));
    return {(window.width - size.width) / 2, kEdge, size.width, size.height};
  };
  current.show(context, {.content = content, .place = place}, toast.duration);
}

void hideRoomActionToast() { current.hide(); }

}  // namespace app
