// The frame of a long form: its name, the fields that scroll, and the buttons below them. A dialog in a wide window,
// the whole of a narrow one.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

struct FormFrame {
  const char* title;
  ui::El cross, fields, cancel, save;
};
ui::El formFrame(const FormFrame& parts);

/// Above the page that asks, and gone with it. `leave` is what Escape does: a press beside the form does nothing.
void openForm(ui::Component& asking, ui::El form, std::function<void()> leave);

}  // namespace app
