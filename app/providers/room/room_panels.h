// Which panels stand beside the meeting, and which one makes room for another.
//
//   roomPanelsProvider(meetingId)->toggle(RoomPanel::chat);                          a button of the bar
//   roomPanelsProvider(meetingId)->openBeside(RoomPanel::settings, "audio");         a control inside the meeting
#pragma once

#include <chrono>
#include <map>
#include <string>
#include <vector>

#include "toolkit/state/provider.h"

namespace app {

enum class RoomPanel { participants, info, options, chat, settings };  // in the order in which they stand

struct RoomPanels {
  std::vector<RoomPanel> open;             ///< the latest last
  std::map<RoomPanel, std::string> start;  ///< the page of the settings, or with whom the chat opens

  bool isOpen(RoomPanel panel) const;
  std::string startOf(RoomPanel panel) const;
  bool operator==(const RoomPanels&) const = default;
};

class RoomPanelsNotifier : public StateNotifier<RoomPanels> {
 public:
  explicit RoomPanelsNotifier(const std::string& /*meetingId*/ = "",
                              std::chrono::milliseconds doubleClick = std::chrono::milliseconds(400))
      : StateNotifier({}), doubleClick_(doubleClick) {}

  /// A double click opens the panel, and doesn't close it again.
  void toggle(RoomPanel panel);
  /// In place of all others.
  void open(RoomPanel panel, std::string start = "");
  /// The meeting's information and options stay: one may need what they say.
  void openBeside(RoomPanel panel, std::string start = "");
  void close(RoomPanel panel);
  /// False if there was none.
  bool closeAll();

 private:
  using Clock = std::chrono::steady_clock;
  const std::chrono::milliseconds doubleClick_;
  Clock::time_point opened_;
};
/// By meeting: a page opened anew begins without panels.
inline Provider<RoomPanelsNotifier, std::string> roomPanelsProvider;

}  // namespace app
