// A text that may be long, and is there to be read: a page of it, and "More" for the next as long as there is one.
#pragma once

#include <functional>
#include <string>

#include "toolkit/widgets/long_text.h"

namespace app {

/// Any content in pages. `addPage` adds the next one to the column, and says whether another one follows.
ui::El paged(int gap, std::function<bool(ui::El column)> addPage);
/// `page` builds what shows these bytes of the text.
ui::El pagedText(std::string text, std::function<ui::El(ui::TextRange)> page);
/// In plain paragraphs.
ui::El pagedText(const std::string& text, const char* classes);

}  // namespace app
