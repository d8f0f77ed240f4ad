#include "toolkit/widgets/one_line.h"

#include <string>

namespace ui {

/// What is copied from a document often has its line's end with it, which nobody sees or could type again. Between
/// two lines a blank keeps their words apart.
static void joinLines(GtkEditable* entry, const char* text, int size, int* position, gpointer) {
  constexpr char breaks[] = "\r\n";
  std::string line = size < 0 ? std::string(text) : std::string(text, std::size_t(size));
  if (line.find_first_of(breaks) == std::string::npos) return;
  line.erase(0, line.find_first_not_of(breaks));
  line.erase(line.find_last_not_of(breaks) + 1);
  for (auto at = line.find_first_of(breaks); at != std::string::npos; at = line.find_first_of(breaks, at))
    line.replace(at, line.find_first_not_of(breaks, at) - at, " ");
  g_signal_stop_emission_by_name(entry, "insert-text");
  gtk_editable_insert_text(entry, line.c_str(), int(line.size()), position);
}

void takeOneLine(GtkEntry* entry, int maxLength) {
  constexpr int kLongest = 4096;  // a signed address may have half as much; all of it is laid out for each key
  g_signal_connect(entry, "insert-text", G_CALLBACK(joinLines), nullptr);
  gtk_entry_set_max_length(entry, maxLength ? maxLength : kLongest);
}

void takeLists(GtkEntry* entry) {
  g_signal_handlers_disconnect_by_func(entry, gpointer(joinLines), nullptr);
  gtk_entry_set_max_length(entry, 0);
}

}  // namespace ui
