// The choices in the form for a meeting that are made with one click.
#pragma once

#include "ui/widgets/meetings/schedule/schedule_rows.h"

namespace app {

/// Waiting room, dial-in and recording, as far as the plan includes them; and whether the meeting rings.
ui::El planOptions(const SchedulePtr& schedule);
/// What people may do once they are in.
ui::El mediaOptions(const SchedulePtr& schedule);

}  // namespace app
