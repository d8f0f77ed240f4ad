#include "ui/pages/room/meeting_mini_window.h"

#include "core/utils/hand_over.h"
#include "core/utils/window_activity.h"
#include "toolkit/widgets/find.h"
#include "ui/widgets/room/stage/participant_visibility.h"

using namespace ui;

namespace app {

static bool isOwnWindowActive() {
  GList* windows = gtk_window_list_toplevels();
  bool active = false;
  for (GList* each = windows; each; each = each->next) active |= bool(gtk_window_is_active(GTK_WINDOW(each->data)));
  g_list_free(windows);
  return active;
}

static bool isMouseHeld() {
  GdkModifierType held{};
  GdkDevice* pointer = gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_display_get_default()));
  gdk_window_get_device_position(gdk_get_default_root_window(), pointer, nullptr, nullptr, &held);
  return held & GDK_BUTTON1_MASK;
}

MeetingMiniWindow::MeetingMiniWindow(El page) {
  setRoot(page);
  left_ = windowActiveProvider()->listen([this](bool active) {
    if (!active) enterSoon();
  });
  hidden_ = windowHiddenProvider()->listen([this](bool hidden) {
    if (hidden) enterSoon();
  });
  watch(
      page, room_, [this](const RoomState&) { return room_->allowsAutoPip(); },
      [this](bool) {
        if (!windowActiveProvider()->state()) enterSoon();
      });
  changes_ = pip_->listen([this](bool isMini) { show(isMini); });
}

/// Waits a moment: a dialog of our own gets the focus just after the window has lost it. Somebody who takes hold of a
/// file in another program may want to drop it here. And whoever has just opened the full window may only have pressed
/// twice.
void MeetingMiniWindow::enterSoon() {
  if (isChoosingFile()) return;
  soon_.start(std::chrono::milliseconds(100),
              [this, held = isMouseHeld()] { held || pip_->wasJustOpened() ? enterSoon() : enter(); });
}

void MeetingMiniWindow::enter() {
  // Minimising may take the focus from the window first. Later, it's the mini window that is minimised.
  if ((pip_->state() && !entered_.running()) || !room_->allowsAutoPip() || isOwnWindowActive()) return;
  const auto mustStay = [](const Layer& layer) { return !layer.dismissible || holdsTypedText(layer.content); };
  if (std::ranges::any_of(Layers::of(root()).covering(), mustStay)) return;
  const RoomState& room = room_->state();
  pip_->enterMini(int(visibleUnderViewPrefs(room.participants, prefs_->state(), room.currentScreenSharer()).size()));
}

void MeetingMiniWindow::show(bool isMini) {
  if (!isMini) return;
  for (const Layer& layer : Layers::of(root()).covering()) layer.dismiss();
  entered_.start(std::chrono::seconds(1), [] {});
}

}  // namespace app
