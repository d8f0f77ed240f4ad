#include "toolkit/widgets/text_field.h"

#include <algorithm>

#include "toolkit/widgets/composing.h"
#include "toolkit/widgets/field_frame.h"
#include "toolkit/widgets/layers.h"
#include "toolkit/widgets/one_line.h"

namespace ui {

/// The caption rests inside the field and moves onto its upper border once there is text.
class FloatingCaption : public Custom {
 public:
  FloatingCaption(El field, const std::string& caption) { root().add({field, text(caption, "field-floating")}); }
  void raise(bool up) { raised_.moveTo(up); }
  Size minimum() const override {
    return sum([](GtkWidget* part) { return least(part); });
  }
  Size natural() const override {
    return sum([](GtkWidget* part) { return measure(part, G_MAXINT); });
  }
  void layout(const GtkAllocation& area) override {
    const Size caption = measure(children[1], area.width);
    const int above = caption.height / 2, inside = (area.height - above - caption.height) / 2;
    GtkAllocation field{area.x, area.y + above, area.width, area.height - above};
    GtkAllocation label{rtl() ? area.x + area.width - caption.width : area.x,
                        area.y + int((above + inside) * (1 - raised_.value())), caption.width, caption.height};
    gtk_widget_size_allocate(children[0], &field);
    gtk_widget_size_allocate(children[1], &label);
  }

 private:
  static Size least(GtkWidget* part) {
    GtkRequisition size;
    gtk_widget_get_preferred_size(part, &size, nullptr);
    return {size.width, size.height};
  }
  template <class SizeOf>
  Size sum(SizeOf sizeOf) const {
    const Size field = sizeOf(children[0]), caption = sizeOf(children[1]);
    return {std::max(field.width, caption.width), field.height + caption.height / 2};
  }
  Animated raised_{root(), 0, true};
};

/// GTK puts Latin letters at the left even where the page runs from right to left, and the other way
/// round. A form looks tidy when all its fields begin at the same side.
static void alignWithPage(GtkEntry* entry) {
  GtkWidget* widget = GTK_WIDGET(entry);
  const bool pageRtl = gtk_widget_get_direction(widget) == GTK_TEXT_DIR_RTL;
  // Text without a direction, such as digits or nothing yet, goes by the keyboard's language while the user types.
  GdkKeymap* keymap = gdk_keymap_get_for_display(gtk_widget_get_display(widget));
  bool textRtl = gtk_widget_has_focus(widget) ? gdk_keymap_get_direction(keymap) == PANGO_DIRECTION_RTL : pageRtl;
  const PangoDirection own = pango_find_base_dir(gtk_entry_get_text(entry), -1);
  if (gtk_entry_get_visibility(entry) && own != PANGO_DIRECTION_NEUTRAL) textRtl = own == PANGO_DIRECTION_RTL;
  gtk_entry_set_alignment(entry, textRtl == pageRtl ? 0 : 1);
}

TextField::TextField(TextFieldOptions options)
    : entry_(El(gtk_entry_new()).id(options.id).label(options.label).expand()),
      box_(El(row(8)).css("field-box")),
      error_(El(paragraph("", "field-error")).visible(false)) {
  takeOneLine(entry(), options.maxLength);
  gtk_entry_set_text(entry(), options.value.c_str());
  gtk_entry_set_visibility(entry(), !options.password);
  if (options.password) gtk_entry_set_input_purpose(entry(), GTK_INPUT_PURPOSE_PASSWORD);

  if (!options.icon.empty()) box_.add(ui::icon(options.icon, 20));
  box_.add(options.hint.empty() ? entry_ : withHint(options.hint));
  if (!options.showPassword.empty()) {
    addSuffix(eye_ = visibilityButton(options.showPassword, options.hidePassword));
  }
  const El field = El(column(6)).css("field");
  using Caption = TextFieldOptions::Caption;
  if (options.caption == Caption::above) field.add(text(options.label, "field-label"));
  if (options.caption == Caption::floating) {
    caption_ = new FloatingCaption(fieldFrame(box_.css("with-floating"), entry_), options.label);
    field.add(caption_->root());
  } else {
    field.add(fieldFrame(box_, entry_));
  }
  setRoot(field.add(error_));

  // GTK selects the whole text, so that the next letter replaces it. A refused text is there to be corrected instead,
  // if the user can read it.
  auto keepRefused = +[](GtkEntry* entry, TextField* self) {
    if (gtk_widget_get_visible(self->error_) && gtk_entry_get_visibility(entry))
      gtk_editable_set_position(GTK_EDITABLE(entry), -1);
  };
  g_signal_connect_after(entry_, "grab-focus", G_CALLBACK(keepRefused), this);
  on(entry_, "changed", [this] { setError(""), refresh(); });
  on(entry_, "notify::has-focus", [this] { describe(), refresh(); });
  g_signal_connect_object(gdk_keymap_get_for_display(gtk_widget_get_display(entry_)), "direction-changed",
                          G_CALLBACK(alignWithPage), entry_, G_CONNECT_SWAPPED);
  auto offer = +[](GtkEntry*, GtkWidget* menu, TextField* self) { self->offerButtons(menu); };
  g_signal_connect(entry_, "populate-popup", G_CALLBACK(offer), this);
  refresh();
}

void TextField::fillIn(const std::string& password) {
  if (gtk_entry_get_visibility(entry())) gtk_button_clicked(eye_.as<GtkButton>());
  setValue(password);
  isFilledIn_ = !password.empty();
  eye_.visible(!isFilledIn_);

  const auto insert = +[](GtkEntry* entry, const char*, int, int* position, TextField* self) {
    self->forgetFilledIn();
    *position = std::min(*position, int(gtk_entry_get_text_length(entry)));
  };
  const auto remove = +[](GtkEntry*, int, int, TextField* self) { self->forgetFilledIn(); };
  g_signal_connect(entry_, "insert-text", G_CALLBACK(insert), this);
  g_signal_connect(entry_, "delete-text", G_CALLBACK(remove), this);
}

void TextField::forgetFilledIn() {
  if (!std::exchange(isFilledIn_, false)) return;
  setValue("");
  eye_.visible(true);
}

/// GTK's own hint goes as soon as the field has the keyboard, and without a caption nothing then says
/// what to fill in. This one stays until there is text.
El TextField::withHint(const std::string& hint) {
  hint_ = text(hint, "field-hint").align(kStart, kCenter);
  const El overlay = El(gtk_overlay_new()).add(entry_).expand();
  gtk_overlay_add_overlay(overlay.as<GtkOverlay>(), hint_);
  gtk_overlay_set_overlay_pass_through(overlay.as<GtkOverlay>(), hint_, TRUE);
  on(entry_, "preedit-changed", [this] { hint_.visible(value().empty() && !isComposing(entry_)); });
  return overlay;
}

void TextField::refresh() {
  alignWithPage(entry());
  const bool focused = gtk_widget_has_focus(entry_);
  root().css("focused", focused);
  if (hint_) hint_.visible(value().empty());
  if (caption_) caption_->raise(focused || !value().empty());
}

void TextField::setError(const std::string& message) {
  error_.text(message).visible(!message.empty());
  root().css("error", !message.empty());
  describe();
  atk_object_notify_state_change(gtk_widget_get_accessible(entry_), ATK_STATE_INVALID_ENTRY, !message.empty());
}

void TextField::addSuffix(El button) {
  gtk_widget_set_can_focus(button, FALSE);
  buttons_.push_back(button);
  box_.add(button);
}

static const char* nameOf(GtkWidget* button) { return atk_object_get_name(gtk_widget_get_accessible(button)); }

/// At the end: a right press that slips down must not show a password.
void TextField::offerButtons(GtkWidget* menu) {
  const auto add = [menu](GtkWidget* item) { gtk_menu_shell_append(GTK_MENU_SHELL(menu), El(item).visible(true)); };
  for (const El button : buttons_) {
    if (!gtk_widget_get_visible(button)) continue;
    const El item = El(gtk_menu_item_new_with_label(nameOf(button))).enabled(gtk_widget_is_sensitive(button));
    g_signal_connect_object(item, "activate", G_CALLBACK(gtk_button_clicked), button, G_CONNECT_SWAPPED);
    add(gtk_separator_menu_item_new());
    add(item);
  }
}

/// What a screen reader says after the field's name: what is wrong, and how to get to the buttons.
void TextField::describe() {
  std::string description = gtk_label_get_text(error_.as<GtkLabel>());
  const std::unique_ptr<char, void (*)(void*)> keys(gtk_accelerator_get_label(GDK_KEY_F10, GDK_SHIFT_MASK), g_free);
  for (const El button : buttons_) {
    if (!gtk_widget_get_visible(button)) continue;
    description += (description.empty() ? "" : "\n") + (keys.get() + (": " + std::string(nameOf(button))));
  }
  entry_.description(description);
}

El TextField::visibilityButton(const std::string& show, const std::string& hide) {
  const El button = iconButton("visibility_off", show, "", nullptr, 20);
  leavesWord(button);  // a password that is filled in must be hidden at once
  on(button, "clicked", [this, button, show, hide] {
    const bool visible = !gtk_entry_get_visibility(entry());
    gtk_entry_set_visibility(entry(), visible);
    button.icon(visible ? "visibility" : "visibility_off").tooltip(visible ? hide : show).label(visible ? hide : show);
    describe();
  });
  return button;
}

}  // namespace ui
