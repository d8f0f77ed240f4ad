#include "ui/widgets/meetings/schedule/schedule_rows.h"

#include "core/utils/text.h"
#include "toolkit/widgets/fitting.h"
#include "ui/theme/app_theme.h"

using namespace ui;

namespace app {

static El captionOf(const std::string& caption, const std::string& addition) {
  const El line = row(4, {text(caption, "field-label")});
  return addition.empty() ? line : line.add(text(addition, "field-label secondary"));
}

El captioned(const std::string& caption, El control) { return column(6, {captionOf(caption, ""), control}); }

El captionedOptional(const std::string& caption, El control) {
  const El narrow = atEnd(caption, text(texts.meeting_optionalSuffix, "field-label secondary"));
  return column(6, {wideOrNarrow(captionOf(caption, texts.meeting_optional), narrow), control});
}

El labelled(const std::string& caption, El control, const std::string& addition) {
  constexpr int kWidth = 150;
  const El name =
      addition.empty() ? limitWidth(kWidth, paragraph(caption, "field-label")) : captionOf(caption, addition);
  return row(24, {name.size(kWidth, -1).align(kStart, kCenter), control.align(kStart, kCenter)});
}

El section(const std::string& name, const std::vector<El>& rows) {
  const El heading = text(upperCase(name), "table-head");
  followLayout(heading, [heading](bool wide) { heading.visible(!wide); });
  return column(8, {heading, column(16, rows).css("form-card")}).label(name);
}

El atEnd(const std::string& caption, El control) {
  return row(16, {paragraph(caption, "field-label").expand().align(kFill, kCenter), control.align(kEnd, kCenter)});
}

El wideOrNarrow(El wide, El narrow) {
  const El both = column(0, {wide, narrow});
  followLayout(both, [=](bool isWide) {
    wide.visible(isWide);
    narrow.visible(!isWide);
  });
  return both;
}

}  // namespace app
