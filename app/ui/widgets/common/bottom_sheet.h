// A card at the bottom edge of the window: it comes up from there, and goes when it is dragged down.
#pragma once

#include "toolkit/widgets/ui.h"

namespace app {

/// `handle` is what it is dragged by; without one, all of the card.
ui::El bottomSheet(ui::El card, ui::El handle = nullptr);
bool isBottomSheet(ui::El card);

/// As high as its content, but at most this share of the window.
ui::Rect placeBottomSheet(ui::Size window, ui::El sheet, double highest = 1);

}  // namespace app
