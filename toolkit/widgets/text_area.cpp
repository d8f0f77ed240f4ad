#include "toolkit/widgets/text_area.h"

#include "toolkit/widgets/composing.h"
#include "toolkit/widgets/field_frame.h"
#include "toolkit/widgets/long_text.h"

namespace ui {

/// To be called after something was inserted. A tag that changes nothing is enough.
static void divideLongWords(GtkTextBuffer* buffer, GtkTextIter* after, const char* text, int size, GtkTextTag* tag) {
  GtkTextIter at = *after;
  gtk_text_iter_backward_chars(&at, int(g_utf8_strlen(text, size)));
  std::size_t done = 0;
  const auto moveTo = [&](std::size_t byte) {
    gtk_text_iter_forward_chars(&at, int(g_utf8_pointer_to_offset(text + std::exchange(done, byte), text + byte)));
    return at;
  };
  for (const TextRange bit : bitsOfLongWords({text, std::size_t(size)})) {
    const GtkTextIter begin = moveTo(bit.begin), end = moveTo(bit.end);
    gtk_text_buffer_apply_tag(buffer, tag, &begin, &end);
  }
}

/// While GTK glides to the caret it doesn't notice that the area grows, and leaves the first line out of sight.
static void followHeight(GtkTextView* view, const GtkAllocation* now) {
  GtkAdjustment* position = gtk_scrollable_get_vadjustment(GTK_SCROLLABLE(view));
  if (gtk_adjustment_get_page_size(position) == now->height) return;
  gtk_adjustment_set_page_size(position, now->height);
  gtk_adjustment_set_value(position, gtk_adjustment_get_value(position));  // ends the glide
  gtk_text_view_scroll_mark_onscreen(view, gtk_text_buffer_get_insert(gtk_text_view_get_buffer(view)));
}

TextArea::TextArea(const TextAreaOptions& options)
    : view_(El(gtk_text_view_new()).id(options.id).label(options.label).expand(true, true)), lines_(options.lines) {
  gtk_text_view_set_accepts_tab(view(), FALSE);
  gtk_text_view_set_wrap_mode(view(), GTK_WRAP_WORD_CHAR);
  g_signal_connect_after(buffer(), "insert-text", G_CALLBACK(divideLongWords),
                         gtk_text_buffer_create_tag(buffer(), nullptr, nullptr));
  hint_ = text(options.hint, "field-hint").align(kStart, kStart);
  area_ = scroll(view_);
  // A run of tabs is never broken: the window would grow with it, until the display server ends the program.
  gtk_scrolled_window_set_policy(area_.as<GtkScrolledWindow>(), GTK_POLICY_EXTERNAL, GTK_POLICY_AUTOMATIC);
  const El overlay = El(gtk_overlay_new()).add(area_).expand();
  gtk_overlay_add_overlay(overlay.as<GtkOverlay>(), hint_);
  gtk_overlay_set_overlay_pass_through(overlay.as<GtkOverlay>(), hint_, TRUE);
  g_signal_connect(view_, "size-allocate", G_CALLBACK(followHeight), nullptr);
  // Lines are wrapped, but GTK scrolls to the caret behind a blank that stands beyond the edge, and doesn't come back.
  GtkAdjustment* sideways = gtk_scrollable_get_hadjustment(view_.as<GtkScrollable>());
  on(sideways, "value-changed", [sideways] { gtk_adjustment_set_value(sideways, 0); });
  on(view_, "style-updated", [this] { growUpToLines(); });
  box_ = row(0, {overlay}).css("field-box area").size(-1, options.height);
  setRoot(column(0, {fieldFrame(box_, view_)}).css("field"));

  const auto showHint = [this] { hint_.visible(gtk_text_buffer_get_char_count(buffer()) == 0 && !isComposing(view_)); };
  on(buffer(), "changed", showHint);
  on(view_, "preedit-changed", showHint);
  on(view_, "notify::has-focus", [this] { root().css("focused", gtk_widget_has_focus(view_)); });
  setValue(options.value);
  showHint();
}

void TextArea::setHint(const std::string& hint) {
  hint_.text(hint);
  view_.label(hint);
}

void TextArea::setHeight(int height, int lines) {
  box_.size(-1, height);
  lines_ = lines;
  growUpToLines();
}

/// The height of a line follows from the letters of the user's language, of which the hint has some.
void TextArea::growUpToLines() {
  int height = 0;
  PangoLayout* line = gtk_widget_create_pango_layout(view_, gtk_label_get_text(hint_.as<GtkLabel>()));
  pango_layout_get_pixel_size(line, nullptr, &height);
  g_object_unref(line);
  auto* area = area_.as<GtkScrolledWindow>();
  gtk_scrolled_window_set_propagate_natural_height(area, lines_ > 0);
  gtk_scrolled_window_set_min_content_height(area, -1);  // it may not exceed the maximum, not even for a moment
  gtk_scrolled_window_set_max_content_height(area, lines_ ? lines_ * height : -1);
  gtk_scrolled_window_set_min_content_height(area, height);
}

std::string TextArea::value() const {
  GtkTextIter start, end;
  gtk_text_buffer_get_bounds(buffer(), &start, &end);
  const std::unique_ptr<char, void (*)(void*)> text(gtk_text_buffer_get_text(buffer(), &start, &end, FALSE), g_free);
  return text.get();
}

}  // namespace ui
