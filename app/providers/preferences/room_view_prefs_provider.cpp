/*
 * Changes how the user sees the meeting, each time through update() on the whole set of
 * preferences. Nothing here is written to storage.
 */
#include "providers/preferences/room_view_prefs_provider.h"

#include <algorithm>

namespace app {

bool RoomViewPrefs::isPinned(const std::string& identity) const {
  return std::ranges::count(pinnedIdentities, identity) > 0;
}

void RoomViewPrefsNotifier::togglePin(const std::string& identity) {
  update([&](auto& prefs) {
    // std::erase returns how many it removed. Zero means that the identity wasn't pinned, so it
    // goes to the end; thus none is in the list twice.
    if (!std::erase(prefs.pinnedIdentities, identity)) prefs.pinnedIdentities.push_back(identity);
  });
}

void RoomViewPrefsNotifier::unpin(const std::string& identity) {
  update([&](auto& prefs) { std::erase(prefs.pinnedIdentities, identity); });
}

void RoomViewPrefsNotifier::clearPin() {
  update([](auto& prefs) { prefs.pinnedIdentities.clear(); });
}

void RoomViewPrefsNotifier::toggleHideSelfView() {
  update([](auto& prefs) { prefs.hideSelfView = !prefs.hideSelfView; });
}

void RoomViewPrefsNotifier::toggleHideNonVideo() {
  update([](auto& prefs) { prefs.hideNonVideo = !prefs.hideNonVideo; });
}

void RoomViewPrefsNotifier::toggleFit(const std::string& identity) {
  update([&](auto& prefs) {
    // The set's erase returns 0 or 1, so a second call undoes the first.
    if (!prefs.flippedFitIdentities.erase(identity)) prefs.flippedFitIdentities.insert(identity);
  });
}

}  // namespace app
