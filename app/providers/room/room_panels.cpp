/*
 * Keeps the list of open panels and the page each starts with, as toggle(), open(), openBeside()
 * and the closing calls change it.
 */
#include "providers/room/room_panels.h"

#include <algorithm>

namespace app {

bool RoomPanels::isOpen(RoomPanel panel) const { return std::ranges::count(open, panel) > 0; }

std::string RoomPanels::startOf(RoomPanel panel) const {
  const auto found = start.find(panel);
  return found == start.end() ? "" : found->second;
}

void RoomPanelsNotifier::toggle(RoomPanel panel) {
  if (state().isOpen(panel)) {
    // With the default of 400 ms, a second click after 200 ms leaves the panel open, and one after
    // 900 ms closes it.
    if (Clock::now() - opened_ >= doubleClick_) close(panel);
    return;
  }
  open(panel);
  opened_ = Clock::now();
}

void RoomPanelsNotifier::open(RoomPanel panel, std::string start) {
  update([&](auto& now) {
    now.open = {panel};
    now.start[panel] = std::move(start);
  });
}

void RoomPanelsNotifier::openBeside(RoomPanel panel, std::string start) {
  update([&](auto& now) {
    // From info and chat, opening the settings leaves info and settings.
    std::erase_if(now.open, [](RoomPanel other) { return other != RoomPanel::info && other != RoomPanel::options; });
    now.open.push_back(panel);
    now.start[panel] = std::move(start);
  });
}

void RoomPanelsNotifier::close(RoomPanel panel) {
  update([&](auto& now) { std::erase(now.open, panel); });
}

bool RoomPanelsNotifier::closeAll() {
  if (state().open.empty()) return false;
  update([](auto& now) { now.open.clear(); });
  return true;
}

}  // namespace app
