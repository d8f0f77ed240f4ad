// A time of the day, and a length of time, chosen in a dialog.
#pragma once

#include <chrono>

#include "ui/widgets/common/app_modal.h"

namespace app {

/// Minutes since midnight; nothing if the user chose none. With AM and PM where the language has them.
Future<std::optional<std::chrono::minutes>> showTimePicker(GtkWidget* context, const std::string& title,
                                                           std::chrono::minutes sinceMidnight);

/// Hours and minutes, as they were entered: the caller knows which lengths make sense.
Future<std::optional<std::chrono::minutes>> showLengthPicker(GtkWidget* context, const std::string& title,
                                                             std::chrono::minutes length, std::chrono::minutes longest);

}  // namespace app
