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

}  // namespace app
