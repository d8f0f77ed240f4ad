// The frame of a long form: its name, the fields that scroll, and the buttons. It is a dialog in a wide window. It
// fills a narrow one, with the buttons beside the name.
#pragma once

#include "toolkit/widgets/component.h"

namespace app {

struct FormParts {
  std::string title, shortSave;  ///< `shortSave` is for a narrow window; without it the buttons stay below
  ui::El fields;
  ui::Action leave, save;
  const char* saveId;
  ui::Action back = leave;  ///< what the arrow of a narrow window does
};

class FormFrame : public ui::Component {
 public:
  explicit FormFrame(const FormParts& parts);
  /// While it is being saved, the form neither closes nor saves a second time.
  void setSaving(bool saving);

 private:
  std::vector<ui::El> leaves_, saves_;
};

/// Shows the form above the page that asks. If that page goes, `close` is called. Escape calls `leave`; a press beside
/// the form does nothing.
void openForm(GtkWidget* context, ui::El form, ui::Action leave, std::function<void()> close);

}  // namespace app
