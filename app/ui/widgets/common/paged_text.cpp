#include "ui/widgets/common/paged_text.h"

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
      gtk_widget_set_focus_on_click(more_, FALSE);  // one goes on typing
      gtk_box_pack_end(root().as<GtkBox>(), more_.id("read-on").align(kStart), FALSE, FALSE, 0);
    }
    if (more_) more_.visible(!isWhole);
  }

  const std::function<bool(El)> addPage_;
  El more_;
};

}  // namespace

El paged(int gap, std::function<bool(El)> addPage) { return make<Paged>(gap, std::move(addPage)); }

El pagedText(std::string text, std::function<El(TextRange)> page) {
  return paged(0, [text = std::move(text), page = std::move(page), shown = std::size_t(0)](El pages) mutable {
    TextRange range{shown, shown + startOf(std::string_view(text).substr(shown), kTextPage).size()};
    shown = range.end;
    for (const char lineEnd : {'\n', '\r'})  // the next page begins a line anyway
      if (range.end > range.begin && text[range.end - 1] == lineEnd) --range.end;
    pages.add(page(range));
    return shown < text.size();
  });
}

El pagedText(const std::string& text, const char* classes) {
  return pagedText(text,
                   [=](TextRange page) { return paragraph(text.substr(page.begin, page.end - page.begin), classes); });
}

}  // namespace app
