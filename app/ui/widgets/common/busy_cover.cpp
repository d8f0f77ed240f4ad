/*
 * Opens a layer over the whole window and ties its end to a shared pointer that the caller holds.
 */
#include "ui/widgets/common/busy_cover.h"

namespace app {

std::shared_ptr<void> coverWindow(GtkWidget* context) {
  auto& layers = ui::Layers::of(context);
  const auto close = layers.closeNext();
  layers.open({.content = ui::row(0, {ui::spinner(40).expand()}).css("starting"),
               .place = [](ui::Size window, ui::El) { return ui::Rect{0, 0, window.width, window.height}; },
               .barrier = "dim late",
               .dismiss = close,
               .dismissible = false,
               .owner = context});
  // The pointer is null, but its deleter still runs when the last copy goes.
  return {nullptr, [close](void*) { close(); }};
}

}  // namespace app
