// A text of several lines to fill in. Tab leaves it, as it leaves any other field.
#pragma once

#include "toolkit/widgets/component.h"

namespace ui {

struct TextAreaOptions {
  const char* id = "";
  std::string label;  // what a screen reader says
  std::string hint;   // shown while the field is empty
  std::string value;
  int height = 96;
};

/// Styled like TextField.
class TextArea : public Component {
 public:
  explicit TextArea(const TextAreaOptions& options);
  std::string value() const;
  void setValue(const std::string& value) { gtk_text_buffer_set_text(buffer(), value.c_str(), -1); }
  void onChange(Action action) { on(buffer(), "changed", std::move(action)); }

 private:
  GtkTextBuffer* buffer() const { return gtk_text_view_get_buffer(view_.as<GtkTextView>()); }
  El view_;
};

}  // namespace ui
