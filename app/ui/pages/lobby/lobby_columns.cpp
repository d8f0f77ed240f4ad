#include "ui/pages/lobby/lobby_columns.h"

#include <algorithm>

namespace app {

constexpr int kGap = 38, kLeastWidth = 680;

static int heightOf(GtkWidget* widget, int width) {
  int height = 0;
  gtk_widget_get_preferred_height_for_width(widget, width, nullptr, &height);
  return height;
}

LobbyColumns::Columns LobbyColumns::divide(int width) {
  if (width < kLeastWidth) return {width, width, false};
  const int preview = (width - kGap) * 584 / (584 + 484);
  return {preview, width - kGap - preview, true};
}

int LobbyColumns::heightFor(int width) const {
  const Columns columns = divide(width);
  const int preview = heightOf(children[0], columns.preview), settings = heightOf(children[1], columns.settings);
  return columns.beside ? std::max(preview, settings) : preview + kGap / 2 + settings;
}

void LobbyColumns::layout(const GtkAllocation& area) {
  const Columns columns = divide(area.width);
  const int above = columns.beside ? area.height : heightOf(children[0], area.width);
  GtkAllocation preview{area.x, area.y, columns.preview, above},
      settings{area.x, area.y, columns.settings, area.height};
  if (columns.beside) {
    (rtl() ? preview.x : settings.x) += area.width - (rtl() ? columns.preview : columns.settings);
  } else {
    settings.y += above + kGap / 2;
    settings.height -= above + kGap / 2;
  }
  gtk_widget_size_allocate(children[0], &preview);
  gtk_widget_size_allocate(children[1], &settings);
}

}  // namespace app
