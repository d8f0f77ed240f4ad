// What the service has recorded of a meeting, to watch and to keep.
#pragma once

#include "data/models/session_models.h"
#include "toolkit/widgets/ui.h"

namespace app {

enum class RecordingUse { play, save };

/// Opens the recording in the browser if the service offers that, else saves it as a file where the user says. Saving
/// goes on when the page has been left.
Task<void> openRecording(ui::Component& asking, std::string meetingId, Recording recording, RecordingUse use,
                         guint32 pressedAt = gtk_get_current_event_time());

/// Saves the first recording of a session, or of the whole meeting.
Task<void> saveFirstRecording(ui::Component& asking, std::string meetingId, std::optional<std::int64_t> sessionId);

ui::El recordingList(ui::Component& page, const std::string& meetingId, const std::vector<Recording>& recordings);

}  // namespace app
