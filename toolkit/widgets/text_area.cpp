#include "toolkit/widgets/text_area.h"

namespace ui {

TextArea::TextArea(const TextAreaOptions& options)
    : view_(El(gtk_text_view_new()).id(options.id).label(options.label).expand(true, true)) {
  auto* view = view_.as<GtkTextView>();
  gtk_text_view_set_accepts_tab(view, FALSE);
  gtk_text_view_set_wrap_mode(view, GTK_WRAP_WORD_CHAR);
  const El hint = text(options.hint, "field-hint").align(kStart, kStart);
  const El overlay = El(gtk_overlay_new()).add(scroll(view_)).expand();
  gtk_overlay_add_overlay(overlay.as<GtkOverlay>(), hint);
  gtk_overlay_set_overlay_pass_through(overlay.as<GtkOverlay>(), hint, TRUE);
  const El box = row(0, {overlay}).css("field-box area").size(-1, options.height);
  setRoot(column(0, {box}).css("field"));

  const auto showHint = [this, hint] { hint.visible(value().empty()); };
  on(buffer(), "changed", showHint);
  on(view_, "notify::has-focus", [this] { root().css("focused", gtk_widget_has_focus(view_)); });
  setValue(options.value);
  showHint();
}

std::string TextArea::value() const {
  GtkTextIter start, end;
  gtk_text_buffer_get_bounds(buffer(), &start, &end);
  const std::unique_ptr<char, void (*)(void*)> text(gtk_text_buffer_get_text(buffer(), &start, &end, FALSE), g_free);
  return text.get();
}

}  // namespace ui
