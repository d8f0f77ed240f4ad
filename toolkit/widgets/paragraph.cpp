#include <algorithm>

#include "toolkit/widgets/component.h"

// A label of several lines that knows its size sooner. To find the least width GTK's own puts every letter on a line of
// its own, and does so again for every height it is asked about: ten times the work of drawing the text.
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

El paragraph(const std::string& content, const char* classes) {
  const El label = GTK_WIDGET(g_object_new(ui_paragraph_get_type(), "label", content.c_str(), "xalign", 0.0, nullptr));
  gtk_label_set_line_wrap(label.as<GtkLabel>(), TRUE);
  gtk_label_set_line_wrap_mode(label.as<GtkLabel>(), PANGO_WRAP_WORD_CHAR);
  gtk_label_set_max_width_chars(label.as<GtkLabel>(), 48);
  return label.css(classes);
}

}  // namespace ui
