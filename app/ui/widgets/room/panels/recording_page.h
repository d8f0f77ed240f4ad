// Whether the user records the meeting, and the controls for it. Who may no more is led back to the list of settings.
#pragma once

#include "ui/widgets/room/controls/recording_action.h"

namespace app {

class RecordingPage : public ui::Component {
 public:
  explicit RecordingPage(std::string meetingId);

 private:
  void refresh();
  Task<void> pauseOrResume();

  const std::string meetingId_;
  const std::shared_ptr<MeetingRecordingNotifier> recording_ = meetingRecordingProvider(meetingId_);
  const std::shared_ptr<LocalRecordingController> own_ = localRecordingControllerProvider();
  const ui::El place_ = ui::text("", "panel-section"), symbol_ = ui::icon("radio_button_checked", 14),
               status_ = ui::text(""), notice_ = ui::text(texts.room_recordingConsent, "caption");
  ui::El toggle_, pause_;
  Timer goingBack_;
};

}  // namespace app
