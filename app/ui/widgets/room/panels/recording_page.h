// Whether the user records the meeting, and the controls for it. Somebody who may no longer record is led back to the
// list of settings.
#pragma once

#include "core/utils/unseen.h"
#include "ui/widgets/room/controls/recording_action.h"

namespace app {

class RecordingPage : public ui::Component {
 public:
  explicit RecordingPage(std::string meetingId);

 private:
  /// Its icon and its words follow the recording.
  struct Button {
    Button(const char* id, const char* look, ui::Action onClick);
    ui::El show(const char* icon, const std::string& name) const;
    const ui::El symbol = ui::icon("stop-fill", 18), words = ui::paragraph(""), root;
  };

  void refresh();
  Task<void> pauseOrResume();

  const std::string meetingId_;
  const std::shared_ptr<MeetingRecordingNotifier> recording_ = meetingRecordingProvider(meetingId_);
  const std::shared_ptr<LocalRecordingController> own_ = localRecordingControllerProvider();
  const ui::El place_ = ui::text("", "panel-section"), symbol_ = ui::icon("radio_button_checked", 14),
               status_ = ui::text(""), notice_ = ui::text(texts.room_recordingConsent, "caption");
  const Button toggle_{"record", "filled", [this] { return startOrStopRecording(*this, meetingId_, offered_.read()); }},
      pause_{"pause-recording", "outlined", [this] { return pauseOrResume(); }};
  AsRead<RecordingLook> offered_;
  Timer goingBack_;
};

}  // namespace app
