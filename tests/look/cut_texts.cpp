/*
 * Walks through the visible widgets of a window and collects the labels whose text can't be read
 * whole, each with one word for what is wrong. Layout is brought up to date first, then look()
 * descends and asks faultOf() about each label with text. Ellipses and breaks within a word count
 * just for the client's own words, which are known from the language's JSON table or by looking
 * like a time or date.
 */
#include "look/cut_texts.h"

#include <fstream>
#include <iterator>
#include <map>
#include <set>

#include "core/utils/json.h"
#include "core/utils/pattern.h"
#include "core/utils/text.h"
#include "l10n/dates.h"
#include "l10n/texts.h"

using namespace app;

/// All plain texts of the interface's language.
static const std::set<std::string>& ownWords() {
  // One set per language, filled at its first use. Elements of a std::map don't move, so the
  // returned reference stays good when another language is added.
  static std::map<std::string, std::set<std::string>> known;
  std::set<std::string>& words = known[texts.localeName];
  if (!words.empty()) return words;
  std::ifstream file(std::string(L10N) + "/" + texts.localeName + ".json");
  const auto table = parseJson(std::string(std::istreambuf_iterator(file), {}));
  for (const auto& [area, entries] : *table->as<ValueMap>()) {
    for (const auto& [key, text] : *entries.as<ValueMap>()) {
      // Entries that aren't plain strings are left out. The upper-case form is added for labels
      // that show a text in capitals, as the lookup compares whole texts exactly.
      if (const auto* plain = text.as<std::string>()) words.insert({*plain, upperCase(*plain)});
    }
  }
  return words;
}

/// A clock's time, or a day's number beside its month: nothing that people typed has them in the sample data.
static bool tellsTime(const std::string& text) {
  std::string months;
  for (unsigned month = 1; month <= 12; ++month) {
    std::string name = formatDate(std::chrono::year(2023) / month / 1, "MMM");
    // In a pattern the dot would match any character. What follows the name is covered by the \S*
    // below.
    if (name.ends_with('.')) name.pop_back();
    months += (months.empty() ? "" : "|") + name;
  }
  // Finds "14:05" but not "1:234", and "18 Mar" as well as "Mar 18" or "Sept. 3".
  const std::string pattern = "\\d:\\d\\d(?!\\d)|\\d (?:" + months + ")|(?:" + months + ")\\S* \\d";
  return Pattern(pattern.c_str()).isIn(text);
}

static bool breaksWord(PangoLayout* layout) {
  int count = 0;
  const PangoLogAttr* letters = pango_layout_get_log_attrs_readonly(layout, &count);
  const char* text = pango_layout_get_text(layout);
  for (int line = 1; line < pango_layout_get_line_count(layout); ++line) {
    // Pango gives the line's start in bytes, but has one attribute per character. In "Lucía" the
    // last letter is byte 5 and character 4. A line that starts where no break is allowed has
    // split a word. The first line is skipped, as it starts the text.
    const int start = pango_layout_get_line_readonly(layout, line)->start_index;
    if (!letters[g_utf8_pointer_to_offset(text, text + start)].is_line_break) return true;
  }
  return false;
}

/// Up to what scrolls: whoever scrolls sees the rest.
static bool spillsOver(GtkWidget* label) {
  // The layout's offsets and the allocation are measured from the same origin, so their difference
  // is the text's place within the label. That place is then translated into each parent in turn
  // and compared with its size.
  int left = 0, top = 0;
  gtk_label_get_layout_offsets(GTK_LABEL(label), &left, &top);
  PangoRectangle text{};
  pango_layout_get_pixel_extents(gtk_label_get_layout(GTK_LABEL(label)), nullptr, &text);
  GtkAllocation place{};
  gtk_widget_get_allocation(label, &place);
  for (GtkWidget* parent = gtk_widget_get_parent(label); parent; parent = gtk_widget_get_parent(parent)) {
    if (GTK_IS_SCROLLED_WINDOW(parent) || GTK_IS_VIEWPORT(parent)) return false;
    int x = 0, y = 0;
    gtk_widget_translate_coordinates(label, parent, left + text.x - place.x, top + text.y - place.y, &x, &y);
    if (x < 0 || y < 0 || x + text.width > gtk_widget_get_allocated_width(parent) ||
        y + text.height > gtk_widget_get_allocated_height(parent))
      return true;
  }
  return false;
}

// The first fault found is the one named. An ellipsized text has been shortened to fit, so the
// size test further down wouldn't notice it.
static std::string faultOf(GtkWidget* label, const std::string& text) {
  PangoLayout* layout = gtk_label_get_layout(GTK_LABEL(label));
  int width = 0, height = 0;
  pango_layout_get_pixel_size(layout, &width, &height);
  const bool isOurs = ownWords().contains(text) || tellsTime(text);
  if (isOurs && pango_layout_is_ellipsized(layout)) return "cut";
  if (isOurs && breaksWord(layout)) return "broken";
  if (width > gtk_widget_get_allocated_width(label) || height > gtk_widget_get_allocated_height(label))
    return "too big";
  return spillsOver(label) ? "outside" : "";
}

// Has the signature of a GtkCallback so that it can pass itself on to the children, with the
// result vector as `data`. An unmapped widget is skipped with all it holds. gtk_container_forall
// also reaches a container's internal children, which gtk_container_foreach leaves out.
static void look(GtkWidget* widget, gpointer data) {
  if (!gtk_widget_get_mapped(widget)) return;
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), look, data);
  if (!GTK_IS_LABEL(widget)) return;
  const std::string text = gtk_label_get_text(GTK_LABEL(widget)), fault = text.empty() ? "" : faultOf(widget, text);
  if (!fault.empty()) static_cast<std::vector<CutText>*>(data)->push_back({text, fault});
}

std::vector<CutText> cutTexts(GtkWidget* window) {
  gtk_container_check_resize(GTK_CONTAINER(window));  // what was just shown has no size before the next frame
  std::vector<CutText> found;
  look(window, &found);
  return found;
}
