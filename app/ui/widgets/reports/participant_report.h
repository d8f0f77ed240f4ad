// Who was in a meeting, when and for how long.
#pragma once

#include "core/errors/api_exception.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// Of one session, or of all of them.
void showParticipantReportDialog(ui::Component& asking, const std::string& meetingId,
                                 std::optional<std::int64_t> sessionId, const std::string& title);

/// Saves an exported table where the user says, and tells if that isn't possible.
Task<void> saveTable(ui::Component& asking, std::string fileName, Result<std::string> table);

}  // namespace app
