/*
 * Builds the frame around a settings page: a header that stays in place and, below it, content
 * that scrolls within a limited width. followLayout() switches margins and style classes between
 * wide and narrow, so the same widgets serve both.
 */
#include "ui/widgets/settings/settings_frame.h"

#include "providers/app_router.h"
#include "toolkit/widgets/fitting.h"

using namespace ui;

namespace app {

El settingsBackButton() {
  return iconButton("arrow_back", texts.commonGoBack, "", [] { appRouterProvider()->popOrGo("/home"); }).id("back");
}

El settingsHeader(const std::string& title, El start, El end) {
  const El header = row(8, {start ? start : settingsBackButton()}).css("settings-header");
  // As the box's centre widget the title is centred in the whole header where there is room, even
  // if start and end differ in width.
  gtk_box_set_center_widget(header.as<GtkBox>(), text(title, "headline"));
  if (end) gtk_box_pack_end(header.as<GtkBox>(), end, FALSE, FALSE, 0);
  return header;
}

El settingsWidth(int whenWide, El content) {
  // For a width of 420 the limit is 640: a wide window gets margins of (640 - 420) / 2 = 110,
  // which leave 420, and a narrow one gets none and may fill up to 640. From 640 upwards the
  // margin is 0 in both.
  const int most = std::max(whenWide, 640);
  const El inner = column(0, {content});
  followLayout(inner, [=](bool wide) { inner.margin(0, wide ? (most - whenWide) / 2 : 0); });
  return limitWidth(most, inner);
}

El settingsFrame(const SettingsFrame& parts) {
  const El header = settingsHeader(parts.title, parts.start, parts.end);
  const El content = column(0, {parts.content}).css("settings-content").align(kFill, kStart);
  const El page = column(0, {header, scroll(settingsWidth(parts.maxWidth, content)).expand(true, true)});
  followLayout(page, [page, content](bool wide) {
    page.css("wide", wide);
    content.css("card", wide);
  });
  return page.css("page settings-frame");
}

El settingsNote(const char* iconName, const std::string& title, const std::string& message, bool warns) {
  const El words = column(4).expand();
  if (!title.empty()) words.add(paragraph(title, "strong settings-note-title"));
  words.add(paragraph(message));
  return row(12, {icon(iconName, 22).align(kStart, kStart), words}).css("settings-note").css("warns", warns);
}

}  // namespace app
