#pragma once

#include <string>

namespace ui {

/// Says something to those who hear the client: what all others see come, such as a message in the open chat.
void tellScreenReaders(const std::string& text);

}  // namespace ui
