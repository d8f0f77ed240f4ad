// Recordings as everybody in the meeting meets them: who records, the notice that it is on, and what is seen in a
// recording that is made here.
#pragma once

#include "providers/preferences/room_view_prefs_provider.h"
#include "providers/room/meeting_events.h"
#include "providers/room/meeting_recording_provider.h"
#include "providers/room/meeting_sync.h"
#include "ui/widgets/common/common.h"

namespace app {

class MeetingRecordings : public ui::Component {
 public:
  MeetingRecordings(ui::El page, std::string meetingId, std::shared_ptr<ValueNotifier<bool>> speakerView);

 private:
  void listen();
  Task<Result<>> load(MeetingSync::IsLatest isLatest);
  bool isNamedInVain() const;
  void follow(const LocalRecordingRoomState& now);
  void tell(bool isOn);
  Task<void> startByItself();
  RecordingSceneInput sceneInput() const;

  const std::string meetingId_;
  const std::shared_ptr<ValueNotifier<bool>> speakerView_;
  const std::shared_ptr<RoomNotifier> room_ = roomNotifierProvider();
  const std::shared_ptr<LocalRecordingRoomNotifier> recorders_ = localRecordingRoomProvider();
  const std::shared_ptr<LocalRecordingController> own_ = localRecordingControllerProvider();
  const std::shared_ptr<MeetingEvents> events_ = meetingEventsProvider(meetingId_);
  const std::shared_ptr<MeetingRecordingNotifier> recording_ = meetingRecordingProvider(meetingId_);
  LocalRecordingRoomState known_;  // what the user has been told of
  LiveKitTokenResponse me_;        // kept while the meeting is joined again
  bool isDecided_ = false;         // whether one starts by itself
  Subscription started_, stopped_, permitted_, filming_;
  MeetingSync sync_{meetingId_, [this](MeetingSync::IsLatest isLatest) { return load(std::move(isLatest)); }};
};

}  // namespace app
