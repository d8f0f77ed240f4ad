// How the user wants to see the meeting.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "toolkit/state/provider.h"

namespace app {

/// Participants are named by their identity on the media server.
struct RoomViewPrefs {
  std::vector<std::string> pinnedIdentities;  ///< in the order in which they were pinned
  bool hideNonVideo = false;
  bool hideSelfView = false;
  std::set<std::string> flippedFitIdentities;  ///< whose video is cropped instead of whole, or the reverse

  bool isPinned(const std::string& identity) const;
  bool hasFlippedFit(const std::string& identity) const { return flippedFitIdentities.contains(identity); }
  bool operator==(const RoomViewPrefs&) const = default;
};

class RoomViewPrefsNotifier : public StateNotifier<RoomViewPrefs> {
 public:
  RoomViewPrefsNotifier() : StateNotifier({}) {}

  void togglePin(const std::string& identity);
  void unpin(const std::string& identity);
  void clearPin();
  void toggleHideSelfView();
  void toggleHideNonVideo();
  void toggleFit(const std::string& identity);
  void reset() { set({}); }
};
inline Provider<RoomViewPrefsNotifier> roomViewPrefsProvider{Keep::always};

}  // namespace app
