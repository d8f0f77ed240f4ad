// The choices in the form for a meeting that are made with one click.
#pragma once

#include "ui/widgets/meetings/schedule/schedule_rows.h"

namespace app {

/// Only what the plan includes: waiting room, dial-in, recording. And whether the meeting rings.
ui::El planOptions(const SchedulePtr& schedule);
/// What people may do once they are in.
ui::El mediaOptions(const SchedulePtr& schedule);

}  // namespace app
