// A field for one line of text, with its caption and a message if something is wrong.
#pragma once

#include "toolkit/widgets/component.h"

namespace ui {

struct TextFieldOptions {
  const char* id = "";
  std::string label;  // the caption, and what a screen reader says
  std::string hint;   // shown while the field is empty
  std::string value;
  std::string icon;  // at the start, inside the field
  bool password = false;
  std::string showPassword, hidePassword;  // tooltips of the button that shows and hides the password
  int maxLength = 0;                       // 0: no limit
  /// Above the field; inside it until there is text, then on its border; or only for screen readers.
  enum class Caption { above, floating, none } caption = Caption::above;
};

/// The classes to style: .field, .field.focused, .field.error; .field-label, .field-box, .field-error.
class TextField : public Component {
 public:
  explicit TextField(TextFieldOptions options);

  std::string value() const { return gtk_entry_get_text(entry()); }
  void setValue(const std::string& value) { gtk_entry_set_text(entry(), value.c_str()); }
  /// A password from last time. Nobody can read it: a change begins with an empty field.
  void fillIn(const std::string& password);
  void setHint(const std::string& hint) { hint_.text(hint); }  // only for a field that was made with one
  /// Shows what is wrong below the field, until the text changes or the message is empty.
  void setError(const std::string& message);
  void setEnabled(bool enabled) { box_.enabled(enabled); }
  void focus() { entry_.focus(); }

  void onChange(Action action) { on(entry_, "changed", std::move(action)); }
  void onSubmit(Action action) { on(entry_, "activate", std::move(action)); }
  GtkEntry* entry() const { return entry_.as<GtkEntry>(); }
  El box() const { return box_; }  // what looks like the field: without caption and error
  El eye() const { return eye_; }  // the button that shows a password
  /// A button at the end, inside the field. Tab passes it by, so that people can type on in the next field; for the
  /// keyboard it is in the field's context menu.
  void addSuffix(El button);

 private:
  void offerButtons(GtkWidget* menu);
  void describe();
  El visibilityButton(const std::string& show, const std::string& hide);
  El withHint(const std::string& hint);
  void forgetFilledIn();
  void refresh();
  El entry_, box_, error_, hint_, eye_;
  std::vector<El> buttons_;
  class FloatingCaption* caption_ = nullptr;
  bool isFilledIn_ = false;
};

}  // namespace ui
