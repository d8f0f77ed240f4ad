/*
 * Shows one toast at a time over the meeting, with the layer, its subject and the mark of a recent
 * change kept in statics that all calls share. A press hides the toast first and runs its action
 * afterwards, so an action may show a toast of its own without losing it at once.
 */
#include "ui/widgets/room/room_action_toast.h"

#include "core/utils/unseen.h"
#include "toolkit/widgets/long_text.h"
#include "ui/widgets/common/once_seen.h"
#include "ui/widgets/shell/desktop_pip.h"

using namespace ui;

namespace app {

constexpr int kMaxWidth = 400;
constexpr int kEdge = 16;
constexpr int kBelowTitle = 40;  // of the mini window

static PassingLayer current;
static std::string subject;  // of the current one
static Unseen change;        // of one message for another

void showRoomActionToast(GtkWidget* context, const RoomActionToast& toast) {
  const auto add = [asker = WidgetMark(context)](El row, const std::string& label, const char* css,
                                                 const Action& action) {
    if (label.empty()) return;
    const El control = button(label, css, [asker, action] {
      // Just after one message has replaced another, a press was probably meant for the old one
      // and is ignored.
      if (change) return;
      const auto [page, chosen] = std::pair(asker, action);  // copies, because the buttons go with the toast
      hideRoomActionToast();
      // The action is dropped if the widget that asked for the toast no longer exists.
      if (page.get()) chosen();
    });
    // A label without an action still gives a button, but a disabled one.
    row.add(control.enabled(bool(action)));
  };
  const El buttons = row(10).align(kEnd, kCenter);
  add(buttons, toast.secondaryLabel, "toast-action", toast.onSecondary);
  add(buttons, toast.primaryLabel, "toast-action primary", toast.onPrimary);
  const El content = row(10, {inLines(4, paragraph(toast.message)).expand(), buttons})
                         .css("room-toast")
                         .id("room-toast")
                         .role(ATK_ROLE_NOTIFICATION);
  auto place = [](Size window, El content) -> Rect {
    const bool isMini = desktopPipProvider()->state();  // there, buttons stand below the text
    // Must be set before measuring, as it changes the height the content needs.
    gtk_orientable_set_orientation(content.as<GtkOrientable>(),
                                   isMini ? GTK_ORIENTATION_VERTICAL : GTK_ORIENTATION_HORIZONTAL);
    // At a window width of 360 the content gets at most 328, at 1000 at most 400. The mini window
    // uses the whole 328, the full one only what was measured, centred.
    const Size size = measure(content, std::min(kMaxWidth, window.width - 2 * kEdge));
    const int width = isMini ? window.width - 2 * kEdge : size.width;
    return {(window.width - width) / 2, isMini ? kBelowTitle : kEdge, width, size.height};
  };
  subject = toast.about;
  // Asked before show, after which a toast is there in any case.
  if (current.isShown()) change.begin();
  // With untilSeen the layer gets no time limit, and onceSeen does the counting instead. It needs
  // a duration, which is read unchecked.
  current.show(context, {.content = content, .place = place}, toast.untilSeen ? std::nullopt : toast.duration);
  if (toast.untilSeen) onceSeen(content, *toast.duration, [] { hideRoomActionToast(); });
}

void hideRoomActionToast() { current.hide(); }

void hideRoomActionToast(const std::string& about) {
  if (about == subject) current.hide();
}

}  // namespace app
