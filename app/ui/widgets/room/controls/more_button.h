// The menu for what one needs now and then in a meeting. It follows what changes while it is open. In a narrow
// window it is a sheet, which also has what the controls have no room for.
#pragma once

#include "providers/meetings/meeting_details_provider.h"
#include "providers/room/room_panels.h"
#include "ui/widgets/room/controls/bar_button.h"
#include "ui/widgets/room/controls/recording_action.h"

namespace app {

struct MoreItem {
  ui::Action action;  // does what the label says, never the opposite if somebody else was faster
  std::string label, icon;
  bool enabled = true;
  bool on = false;       // it runs, and this ends it
  bool dimmed = false;   // not permitted; choosing it tells why
  bool divider = false;  // a line above it
  /// Whether both look the same.
  bool operator==(const MoreItem& other) const {
    const auto look = [](const MoreItem& item) { return std::tie(item.label, item.enabled, item.on, item.dimmed); };
    return look(*this) == look(other);
  }
};

class MoreButton : public ui::Component {
 public:
  MoreButton(std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView);

  /// A line for each thing, if the user may do it.
  std::vector<MoreItem> items(bool isSheet);

 private:
  std::vector<MoreItem> hostItems();
  std::vector<MoreItem> recordingItems();
  MoreItem shareItem();
  MoreItem viewItem();
  void showDevices();
  Task<void> open();
  Task<void> startMeeting();

  const std::string meetingId_;
  const std::shared_ptr<ValueNotifier<bool>> speakerView_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<MeetingDetailsNotifier> details_ = meetingDetailsNotifierProvider(meetingId_);
  const std::shared_ptr<MeetingRecordingNotifier> recording_ = meetingRecordingProvider(meetingId_);
  BarButton* button_;
};

}  // namespace app
