// The frame around a picture that one takes or cuts out. Escape closes it, but a press beside it doesn't.
#pragma once

#include "ui/widgets/common/common.h"

namespace app {

ui::El pictureDialog(const std::string& title, ui::El picture, ui::El action, ui::Action cancel);

template <class T, class Build>
Future<std::optional<T>> showPictureDialog(ui::El context, ui::Size size, Build build) {
  const auto place = [size](ui::Size window, ui::El) {
    const int width = std::min(size.width, window.width), height = std::min(size.height, window.height);
    return ui::Rect{(window.width - width) / 2, (window.height - height) / 2, width, height};
  };
  return ui::ask<T>(context, build, {.place = place, .barrier = "dim", .besideDismisses = false});
}

}  // namespace app
