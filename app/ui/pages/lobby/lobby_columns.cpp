#include "ui/pages/lobby/lobby_columns.h"

#include <algorithm>

namespace app {

constexpr int kGap = 38;

static int heightOf(GtkWidget* widget, int width) {
  int height = 0;
  gtk_widget_get_preferred_height_for_width(widget, width, nullptr, &height);
  return height;
}

static int previewWidth(int width) { return (width - kGap) * 584 / (584 + 484); }

int LobbyColumns::heightFor(int width) const {
  const int preview = previewWidth(width);
  return std::max(heightOf(children[0], preview), heightOf(children[1], width - kGap - preview));
}

void LobbyColumns::layout(const GtkAllocation& area) {
  GtkAllocation preview = area, settings = area;
  preview.width = previewWidth(area.width);
  settings.width -= preview.width + kGap;
  GtkAllocation& right = rtl() ? preview : settings;
  right.x += area.width - right.width;
  gtk_widget_size_allocate(children[0], &preview);
  gtk_widget_size_allocate(children[1], &settings);
}

}  // namespace app
