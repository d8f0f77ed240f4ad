// A field for several lines of text. Tab leaves it, as it leaves any other field.
#pragma once

#include "toolkit/widgets/component.h"

namespace ui {

struct TextAreaOptions {
  const char* id = "";
  std::string label;  // what a screen reader says
  std::string hint;   // shown while the field is empty
  std::string value;
  int height = 96;
  int lines = 0;  // grows with its text up to this many lines; 0: doesn't grow
};

/// Styled like TextField.
class TextArea : public Component {
 public:
  explicit TextArea(const TextAreaOptions& options);
  std::string value() const;
  void setValue(const std::string& value) { gtk_text_buffer_set_text(buffer(), value.c_str(), -1); }
  void onChange(Action action) { on(buffer(), "changed", std::move(action)); }
  void setHint(const std::string& hint);
  void setHeight(int height, int lines);  // as in its options
  GtkTextView* view() const { return view_.as<GtkTextView>(); }
  GtkTextBuffer* buffer() const { return gtk_text_view_get_buffer(view()); }

 private:
  void growUpToLines();
  El view_, hint_, area_, box_;
  int lines_;
};

}  // namespace ui
