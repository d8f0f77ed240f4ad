// The zone by whose clock a meeting is planned, chosen from a list.
#pragma once

#include "l10n/time_zones.h"
#include "toolkit/widgets/ui.h"

namespace app {

/// `time` decides whether the zones show their offset in summer or in winter. Nothing if the user chose none.
Future<std::optional<TimeZone>> showTimeZonePicker(GtkWidget* context, std::vector<TimeZone> choices,
                                                   const TimeZone& chosen, TimeZone::Time time);

}  // namespace app
