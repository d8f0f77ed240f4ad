// The button that records the meeting on this device.
#pragma once

#include "providers/local_recording_provider.h"
#include "ui/widgets/common/common.h"

namespace app {

/// Starts or stops, and says how it went. Ends with its owner, but the file is finished all the same.
Task<void> toggleLocalRecording(ui::Component& owner, std::string meetingId);

/// What to say about a recording, here or in the cloud, that could not be started or stopped.
std::string recordingErrorText(const ApiException& failure);

}  // namespace app
