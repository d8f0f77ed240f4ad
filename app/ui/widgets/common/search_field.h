// A field to search in. What it searches is said inside it, and read aloud.
#pragma once

#include "toolkit/widgets/text_field.h"

namespace app {

inline ui::TextField* searchField(const char* id, const std::string& what) {
  return new ui::TextField(
      {.id = id, .label = what, .hint = what, .icon = "search", .caption = ui::TextFieldOptions::Caption::none});
}

}  // namespace app
