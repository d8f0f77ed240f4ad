// The control that records the meeting, as every menu and page shows it: in the cloud, or on this device.
#pragma once

#include "providers/room/meeting_recording_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

struct RecordingLook {
  RecordControl control = RecordControl::hidden;
  bool isOn = false, isPaused = false;
  bool enabled = true;  ///< else it is being started or stopped
  std::string name;     ///< of the control
  std::string status;
  bool operator==(const RecordingLook&) const = default;
};
/// Somebody who records on this device can always end that, even after losing the right to record.
RecordingLook recordingLook(const MeetingRecording& recording, LocalRecordingStatus own);

/// Starts or stops the recording, as the control has `said`, and tells how it went. Does nothing if somebody else was
/// faster. Ends with its owner, but a file is finished all the same.
Task<void> startOrStopRecording(ui::Component& owner, std::string meetingId, RecordingLook said);

/// What to say about a recording, here or in the cloud, that could not be started or stopped.
std::string recordingErrorText(const ApiException& failure);

}  // namespace app
