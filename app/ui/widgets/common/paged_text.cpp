/*
 * Shows content page by page in a column that grows when its button is pressed. Paged asks for the
 * first page at once and makes the button only if another page follows. pagedText() feeds it
 * slices of a text, whose position lives in the closure, and hands byte ranges to the caller's
 * builder. A text that fits on one page is built directly, without column or button.
 */
#include "ui/widgets/common/paged_text.h"

#include "core/utils/text.h"
#include "l10n/texts.h"
#include "toolkit/widgets/long_list.h"

using namespace ui;

namespace app {
namespace {

class Paged : public Component {
 public:
  Paged(int gap, std::function<bool(El)> addPage) : addPage_(std::move(addPage)) {
    setRoot(column(gap));
    readOn();
  }

 private:
  void readOn() {
    const bool isWhole = !addPage_(root());
    if (!more_ && !isWhole) {
      more_ = pressable(text(texts.commonMore), texts.commonMore, "read-on", [this] {
        LongList::holdRowAround(root());
        readOn();
      });
      gtk_box_pack_end(root().as<GtkBox>(), more_.id("read-on").align(kStart), FALSE, FALSE, 0);
    }
    // After the last page the button is only hidden, since this may be running inside its own
    // press handler.
    if (more_) more_.visible(!isWhole);
  }

  const std::function<bool(El)> addPage_;
  El more_;
};

}  // namespace

El paged(int gap, std::function<bool(El)> addPage) { return make<Paged>(gap, std::move(addPage)); }

/// The next page begins a line anyway.
static TextRange withoutLineEnd(const std::string& text, TextRange range) {
  // In this order "\r\n" loses both characters, while "\n\n" loses just one, so an empty line at
  // the end of a page stays.
  for (const char lineEnd : {'\n', '\r'})
    if (range.end > range.begin && text[range.end - 1] == lineEnd) --range.end;
  return range;
}

El pagedText(std::string text, std::function<El(TextRange)> page) {
  const bool isOnePage = startOf(text, kTextPage).size() == text.size();
  if (isOnePage) return page(withoutLineEnd(text, {0, text.size()}));
  return paged(0, [text = std::move(text), page = std::move(page), shown = std::size_t(0)](El pages) mutable {
    const std::size_t end = shown + startOf(std::string_view(text).substr(shown), kTextPage).size();
    // exchange() returns the old position and stores the new one: if shown is 0 and end is 4000,
    // the page is {0, 4000} and the next one begins at 4000.
    pages.add(page(withoutLineEnd(text, {std::exchange(shown, end), end})));
    return shown < text.size();
  });
}

El pagedText(const std::string& text, const char* classes) {
  return pagedText(text, [=](TextRange page) {
    return paragraph(numbersInOrder(text.substr(page.begin, page.end - page.begin)), classes);
  });
}

}  // namespace app
