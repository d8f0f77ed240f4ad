#include <algorithm>

#include "toolkit/widgets/component.h"
#include "toolkit/widgets/long_text.h"

// A label of several lines that finds out its size faster. To find the least width, GTK's own label puts every letter
// on a line of its own, and does so again for every height it is asked about: ten times the work of drawing the text.
struct UiParagraph {
  GtkLabel parent_instance;
};
struct UiParagraphClass {
  GtkLabelClass parent_class;
};
G_DEFINE_TYPE(UiParagraph, ui_paragraph, GTK_TYPE_LABEL)
static void ui_paragraph_init(UiParagraph*) {}

static int letterWidth(PangoLayout* layout) {
  PangoContext* context = pango_layout_get_context(layout);
  PangoFontMetrics* metrics = pango_context_get_metrics(context, pango_layout_get_font_description(layout), nullptr);
  const int width = std::max(pango_font_metrics_get_approximate_char_width(metrics),
                             pango_font_metrics_get_approximate_digit_width(metrics));
  pango_font_metrics_unref(metrics);
  return width;
}

/// At least a few letters, at best one line or `max-width-chars`.
static void ui_paragraph_width(GtkWidget* widget, int* least, int* natural) {
  constexpr int kLeast = 3;
  auto* label = GTK_LABEL(widget);
  PangoLayout* layout = pango_layout_copy(gtk_label_get_layout(label));
  const int letter = letterWidth(layout), most = letter * gtk_label_get_max_width_chars(label);
  int width = 0;
  pango_layout_set_width(layout, -1);
  pango_layout_get_size(layout, &width, nullptr);
  if (most > 0 && width > most) {
    pango_layout_set_width(layout, most);
    pango_layout_get_size(layout, &width, nullptr);
  }
  g_object_unref(layout);
  const int around = ui::widthAround(widget);
  *natural = PANGO_PIXELS_CEIL(width) + around;
  *least = std::min(*natural, PANGO_PIXELS_CEIL(kLeast * letter) + around);
}

static void ui_paragraph_class_init(UiParagraphClass* type) {
  auto* widget = GTK_WIDGET_CLASS(type);
  widget->get_preferred_width = ui_paragraph_width;
  widget->get_preferred_width_for_height = [](GtkWidget* label, int, int* least, int* natural) {
    gtk_widget_get_preferred_width(label, least, natural);  // which GTK remembers, with the margins
    const int margins = gtk_widget_get_margin_start(label) + gtk_widget_get_margin_end(label);
    *least -= margins;
    *natural -= margins;
  };
  widget->get_preferred_height = [](GtkWidget* label, int* least, int* natural) {
    int width = 0;
    GTK_WIDGET_GET_CLASS(label)->get_preferred_width_for_height(label, -1, &width, &width);
    GTK_WIDGET_GET_CLASS(label)->get_preferred_height_for_width(label, width, least, natural);
  };
}

namespace ui {

/// Replaces the attributes of this type that the label has.
static void setAttributes(GtkLabel* label, PangoAttrType type, const std::vector<PangoAttribute*>& attributes) {
  PangoAttrList* before = gtk_label_get_attributes(label);
  if (!before && attributes.empty()) return;
  PangoAttrList* list = before ? pango_attr_list_copy(before) : pango_attr_list_new();
  const auto isOfType = +[](PangoAttribute* one, gpointer type) -> gboolean {
    return one->klass->type == *static_cast<PangoAttrType*>(type);
  };
  pango_attr_list_unref(pango_attr_list_filter(list, isOfType, &type));
  for (PangoAttribute* attribute : attributes) pango_attr_list_insert(list, attribute);
  if (!before || !pango_attr_list_equal(before, list)) gtk_label_set_attributes(label, list);
  pango_attr_list_unref(list);
}

static void divideLongWords(GtkLabel* label) {
  std::vector<PangoAttribute*> bits;
  for (const auto [begin, end] : bitsOfLongWords(gtk_label_get_text(label))) {
    bits.push_back(pango_attr_fallback_new(TRUE));  // as it is anyway
    bits.back()->start_index = guint(begin);
    bits.back()->end_index = guint(end);
  }
  setAttributes(label, PANGO_ATTR_FALLBACK, bits);
}

/// The font's own line height isn't used: that of Arabic is twice as high, and already leaves enough room.
El El::lineHeight(double factor) const {
  on(widget_, "style-updated", [label = *this, factor] {
    double size = 0;
    GtkStyleContext* style = gtk_widget_get_style_context(label);
    gtk_style_context_get(style, gtk_style_context_get_state(style), "font-size", &size, nullptr);
    setAttributes(label.as<GtkLabel>(), PANGO_ATTR_ABSOLUTE_LINE_HEIGHT,
                  {pango_attr_line_height_new_absolute(int(factor * size * PANGO_SCALE))});
  });
  return *this;
}

El inLines(int most, El paragraph) {
  auto* label = paragraph.as<GtkLabel>();
  gtk_label_set_lines(label, most);
  gtk_label_set_ellipsize(label, PANGO_ELLIPSIZE_END);
  return paragraph.text(gtk_label_get_text(label));
}

El paragraph(const std::string& content, const char* classes) {
  const El label = GTK_WIDGET(g_object_new(ui_paragraph_get_type(), "xalign", 0.0, nullptr));
  gtk_label_set_line_wrap(label.as<GtkLabel>(), TRUE);
  gtk_label_set_line_wrap_mode(label.as<GtkLabel>(), PANGO_WRAP_WORD_CHAR);
  gtk_label_set_max_width_chars(label.as<GtkLabel>(), 48);
  g_signal_connect(label, "notify::label", G_CALLBACK(divideLongWords), nullptr);
  return label.text(content).css(classes);
}

}  // namespace ui
