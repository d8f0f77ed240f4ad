#include "toolkit/widgets/text_field.h"

namespace ui {

TextField::TextField(TextFieldOptions options)
    : entry_(El(gtk_entry_new()).id(options.id).label(options.label).expand()),
      box_(El(row(8)).css("field-box")),
      error_(El(paragraph("", "field-error")).visible(false)) {
  gtk_entry_set_text(entry(), options.value.c_str());
  gtk_entry_set_max_length(entry(), options.maxLength);
  if (!options.hint.empty()) gtk_entry_set_placeholder_text(entry(), options.hint.c_str());
  gtk_entry_set_visibility(entry(), !options.password);
  if (options.password) gtk_entry_set_input_purpose(entry(), GTK_INPUT_PURPOSE_PASSWORD);

  if (!options.icon.empty()) box_.add(ui::icon(options.icon, 20));
  box_.add(entry_);
  if (!options.showPassword.empty()) {
    box_.add(visibilityButton(options.showPassword, options.hidePassword));
  }
  const El field = El(column(6)).css("field");
  using Caption = TextFieldOptions::Caption;
  if (options.caption == Caption::above) field.add(text(options.label, "field-label"));
  if (options.caption == Caption::floating) {
    floating_ = text(options.label, "field-floating").align(kStart, kStart);
    const El over = El(gtk_overlay_new()).add(box_.css("with-floating"));
    gtk_overlay_add_overlay(over.as<GtkOverlay>(), floating_);
    gtk_overlay_set_overlay_pass_through(over.as<GtkOverlay>(), floating_, TRUE);
    field.add(over);
  } else {
    field.add(box_);
  }
  setRoot(field.add(error_));

  on(entry_, "changed", [this] { setError(""), refresh(); });
  on(entry_, "notify::has-focus", [this] { refresh(); });
  refresh();
}

void TextField::refresh() {
  const bool focused = gtk_widget_has_focus(entry_);
  root().css("focused", focused);
  if (floating_) floating_.css("up", focused || !value().empty());
}

void TextField::setError(const std::string& message) {
  error_.text(message).visible(!message.empty());
  root().css("error", !message.empty());
  entry_.description(message);
}

El TextField::visibilityButton(const std::string& show, const std::string& hide) {
  const El button = iconButton("visibility", show, "", nullptr, 20);
  on(button, "clicked", [this, button, show, hide] {
    const bool visible = !gtk_entry_get_visibility(entry());
    gtk_entry_set_visibility(entry(), visible);
    button.icon(visible ? "visibility_off" : "visibility").tooltip(visible ? hide : show).label(visible ? hide : show);
  });
  return button;
}

}  // namespace ui
