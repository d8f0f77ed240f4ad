#include "ui/widgets/common/paged_text.h"

#include "l10n/texts.h"
#include "toolkit/widgets/long_list.h"

using namespace ui;

namespace app {
namespace {

class PagedText : public Component {
 public:
  PagedText(std::string text, std::function<El(TextRange)> page) : text_(std::move(text)), page_(std::move(page)) {
    setRoot(column(0));
    addPage();
  }

 private:
  void addPage() {
    TextRange range{shown_, shown_ + startOf(std::string_view(text_).substr(shown_), kTextPage).size()};
    shown_ = range.end;
    for (const char lineEnd : {'\n', '\r'})  // the next page begins a line anyway
      if (range.end > range.begin && text_[range.end - 1] == lineEnd) --range.end;
    root().add(page_(range));

    const bool isWhole = shown_ == text_.size();
    if (!more_ && !isWhole) {
      more_ = pressable(text(texts.commonMore), texts.commonMore, "read-on", [this] {
        LongList::holdRowAround(root());
        addPage();
      });
      gtk_widget_set_focus_on_click(more_, FALSE);  // one goes on typing
      gtk_box_pack_end(root().as<GtkBox>(), more_.id("read-on").align(kStart), FALSE, FALSE, 0);
    }
    if (more_) more_.visible(!isWhole);
  }

  const std::string text_;
  const std::function<El(TextRange)> page_;
  std::size_t shown_ = 0;
  El more_;
};

}  // namespace

El pagedText(std::string text, std::function<El(TextRange)> page) {
  return make<PagedText>(std::move(text), std::move(page));
}

El pagedText(const std::string& text, const char* classes) {
  return pagedText(text,
                   [=](TextRange page) { return paragraph(text.substr(page.begin, page.end - page.begin), classes); });
}

}  // namespace app
