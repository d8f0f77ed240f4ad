/*
 * Keeps what is on the screen in step with the open panels in panels_. In a wide window refresh()
 * docks as many of them as fit side by side; in a narrow one the latest is shown in a sheet.
 * Closing goes through panels_ as well, and the widgets follow when refresh() sees the change.
 * When the window crosses the limit between the two forms, changeForm() has to run before
 * refresh(), which relies on wide_.
 */
#include "ui/widgets/room/panels/room_panel_dock.h"

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/room/chat/chat_panel.h"
#include "ui/widgets/room/panels/meeting_info_panel.h"
#include "ui/widgets/room/panels/meeting_options_panel.h"
#include "ui/widgets/room/panels/participants_panel.h"
#include "ui/widgets/room/panels/room_side_panel.h"
#include "ui/widgets/room/panels/settings_panel.h"
#include "ui/widgets/room/room_sheet.h"
#include "ui/widgets/shell/desktop_pip.h"

using namespace ui;

namespace app {

constexpr int kPanelWidth = 360;
constexpr int kLeastStage = 540;

/// More for enlarged text, if the meeting has enough left.
static int panelWidth() {
  // In a window 1000 wide 460 are to spare, so a panel whose text asks for 450 gets them. At 850
  // only 310 are left, and the panel falls back to 360, at the cost of the stage.
  const int room = windowSize()->state().width - kLeastStage;
  return std::min(widthForText(kPanelWidth), std::max(kPanelWidth, room));
}

// A std::map is walked in the order of its keys, so the order of RoomPanel, not of these lines,
// decides which panel stands left of which.
static const std::map<RoomPanel, El (*)(const RoomPanelPlace&)> kPanels = {
    {RoomPanel::participants, [](auto& place) { return make<ParticipantsPanel>(place); }},
    {RoomPanel::info, [](auto& place) { return make<MeetingInfoPanel>(place); }},
    {RoomPanel::chat, [](auto& place) { return make<ChatPanel>(place); }},
    {RoomPanel::options, [](auto& place) { return make<MeetingOptionsPanel>(place); }},
    {RoomPanel::settings, settingsPanel},
};

RoomPanelDock::RoomPanelDock(std::string meetingId) : meetingId_(std::move(meetingId)) {
  const El places = row(0);
  for (const auto& [panel, build] : kPanels) {
    // Each panel has its hidden place from the start, so the order in the row doesn't depend on
    // which was opened first.
    docked_[panel].place = row(0).expand(false, true).visible(false);
    places.add(docked_[panel].place);
  }
  setRoot(places);
  watch(root(), windowSize(), [this](Size window) {
    if (isWideLayout(window) != wide_) changeForm();
    refresh();
  });
  watch(root(), panels_, [this](const RoomPanels&) { refresh(); });
  // The text may have another size. Not at once: GTK is still going through what a panel holds.
  on(root(), "style-updated", [this] { restyled_.start({}, [this] { refresh(); }); });
}

/// Panels that were beside the meeting don't suddenly cover it. They come back once there is room.
void RoomPanelDock::changeForm() {
  // Flipped before panels_ is touched, so that a refresh set off by the changes below already goes
  // by the new form.
  wide_ = !wide_;
  if (!wide_) {
    // Must be copied before closeAll() empties the list.
    hidden_ = panels_->state().open;
    panels_->closeAll();
  } else if (panels_->state().open.empty()) {
    // Reached only if nothing was opened while the window was narrow; otherwise what is open now
    // wins.
    for (const RoomPanel panel : std::exchange(hidden_, {}))
      panels_->openBeside(panel, panels_->state().startOf(panel));
  }
}

void RoomPanelDock::refresh() {
  const RoomPanels panels = panels_->state();
  auto open = panels.open;
  showSheet(wide_ || open.empty() ? std::nullopt : std::optional(open.back()));

  // The latest ones, as many as leave the meeting enough room.
  const int fitting = wide_ ? std::max(1, (windowSize()->state().width - kLeastStage) / panelWidth()) : 0;
  // In a window 1300 wide with panels of 360, (1300 - 540) / 360 gives 2, so of three open panels
  // the oldest goes. In a narrow window 0 fit, and all docked ones are taken down.
  if (int(open.size()) > fitting) open.erase(open.begin(), open.end() - fitting);
  for (auto& [panel, docked] : docked_) {
    docked.place.size(panelWidth(), -1);
    // A panel that stays open but begins elsewhere is taken down too, and the loop below builds it
    // again with its new start.
    if (docked.start && (!std::ranges::count(open, panel) || docked.start != panels.startOf(panel))) undock(docked);
  }
  for (const RoomPanel panel : open)
    if (!docked_[panel].start) dock(panel, panels.startOf(panel));
}

void RoomPanelDock::dock(RoomPanel panel, const std::string& start) {
  Docked& docked = docked_[panel];
  docked.start = start;
  // Noted before the panel takes the keyboard, so that undock() can give it back.
  docked.formerFocus = focusOf(root());
  docked.place.visible(true).add(dockedPanelShell(build(panel)).expand(true, true));
  takeKeyboard(docked.place);
}

void RoomPanelDock::undock(Docked& docked) {
  GtkWidget* focus = focusOf(root());
  // Has to be found out before the place is cleared, since the focused widget goes with it. If the
  // keyboard was elsewhere, it is left there.
  const bool hadKeyboard = focus && (focus == docked.place || gtk_widget_is_ancestor(focus, docked.place));
  docked.start.reset();
  docked.place.clear().visible(false);
  GtkWidget* former = docked.formerFocus.get();
  if (hadKeyboard) giveKeyboard(former && gtk_widget_get_mapped(former) ? former : root().operator GtkWidget*());
}

void RoomPanelDock::showSheet(std::optional<RoomPanel> panel) {
  // The same panel with another start is refilled within the open sheet, which neither closes nor
  // opens again.
  if (panel && panel == sheet_ && sheetContent_.start != panels_->state().startOf(*panel)) {
    fillSheet(*panel);
    takeKeyboard(sheetContent_.place);
  }
  if (panel == sheet_) return;
  // Set before the old sheet is closed, so that its holdSheet() finds another panel here and
  // doesn't close anything in panels_.
  sheet_ = panel;
  // The true tells the waiting holdSheet() that the dock closed the sheet, not the user.
  if (const auto close = std::exchange(closeSheet_, nullptr)) close(true);
  if (panel) spawn(holdSheet(*panel));
}

Task<void> RoomPanelDock::holdSheet(RoomPanel panel) {
  desktopPipProvider()->exitMini();  // panels take the whole window
  // Captures by reference are sound here because panel and this lambda live in the coroutine's
  // frame until the sheet is gone.
  const auto content = [&](Close<bool> close) {
    closeSheet_ = std::move(close);
    sheetContent_.place = column(0);
    fillSheet(panel);
    return sheetContent_.place;
  };
  const bool isPage =
      panel == RoomPanel::settings || (panel == RoomPanel::chat && !panels_->state().startOf(panel).empty());
  const auto shown = isPage ? showRoomPage<bool>(root(), content) : showRoomSheet<bool>(root(), content, true);
  const auto wasClosedHere = co_await shown;
  if (!wasClosedHere && sheet_ == panel) panels_->close(panel);  // it was dragged away
}

void RoomPanelDock::fillSheet(RoomPanel panel) {
  // Remembered so that showSheet() can tell when the start has changed.
  sheetContent_.start = panels_->state().startOf(panel);
  sheetContent_.place.clear().add(build(panel).expand(true, true));
}

El RoomPanelDock::build(RoomPanel panel) const {
  // The action holds the notifier and not the dock, and merely reports the wish to close.
  return kPanels.at(panel)({.meetingId = meetingId_,
                            .start = panels_->state().startOf(panel),
                            .close = [panels = panels_, panel] { panels->close(panel); }});
}

}  // namespace app
