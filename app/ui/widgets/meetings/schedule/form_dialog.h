// The frame of a long form: its name, the fields that scroll, and the buttons. A dialog in a wide window; all of a
// narrow one, with the buttons beside the name.
#pragma once

#include "toolkit/widgets/component.h"

namespace app {

struct FormParts {
  std::string title, shortSave;  ///< the latter for a narrow window; without it the buttons stay below
  ui::El fields;
  ui::Action leave, save;
  const char* saveId;
};

class FormFrame : public ui::Component {
 public:
  explicit FormFrame(const FormParts& parts);
  /// Meanwhile it neither closes nor saves a second time.
  void setSaving(bool saving);

 private:
  std::vector<ui::El> leaves_, saves_;
};

/// Above the page that asks, and gone with it: then `close` is called. `leave` is what Escape does: a press beside the
/// form does nothing.
void openForm(GtkWidget* context, ui::El form, ui::Action leave, std::function<void()> close);

}  // namespace app
