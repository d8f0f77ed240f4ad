// Sheets of the meeting room: dark, at most 90 % of the window high, with a handle to drag them away.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

namespace detail {
ui::El roomSheet(ui::El content);
ui::Layer roomSheetLayer();
}  // namespace detail

/// Any content: build(close) makes it, close(answer) ends it. What is too high scrolls, unless the content
/// `scrollsItself`.
template <class T, class Build>
Future<std::optional<T>> showRoomSheet(GtkWidget* context, Build build, bool scrollsItself = false) {
  const auto sheet = [&](ui::Close<T> close) {
    const ui::El content = build(std::move(close));
    return detail::roomSheet(scrollsItself ? content : ui::scroll(content));
  };
  return ui::ask<T>(context, sheet, detail::roomSheetLayer());
}

/// Like a sheet, but it has the whole window. Its content scrolls itself, and has a button that closes it.
template <class T, class Build>
Future<std::optional<T>> showRoomPage(GtkWidget* context, Build build) {
  const auto page = [&](ui::Close<T> close) {
    return build(std::move(close)).css("dark panel-page").role(ATK_ROLE_DIALOG);
  };
  const auto whole = [](ui::Size window, ui::El) { return ui::Rect{0, 0, window.width, window.height}; };
  return ui::ask<T>(context, page, {.place = whole, .barrier = "dim", .isAnchored = true});
}

}  // namespace app
