/*
 * Supplies the pieces that the people lists share: avatars, headings with a count, a scrolling
 * list of limited height, and the watch for rows that move under the pointer.
 */
#include "ui/widgets/room/panels/panel_people.h"

#include "core/utils/initials.h"
#include "ui/widgets/room/panels/room_side_panel.h"

using namespace ui;

namespace app {

constexpr int kRadius = 16, kShortList = 240;

El personAvatar(const std::string& name, const std::string& colorOf, bool isPhone) {
  if (isPhone)
    return row(0, {icon("phone_in_talk-fill", 18).expand()}).expand(false).css("phone-avatar").align(kStart, kCenter);
  // The colour hangs on colorOf and not on the name, so it stays when somebody is renamed.
  return make<UserAvatar>(UserAvatarOptions{
                              .radius = kRadius,
                              .label = initialsOf(name),
                              .background = AppColors::cameraOffColor(colorOf),
                          })
      .align(kStart, kCenter);
}

std::string countedHeading(const std::string& heading, size_t count) {
  return heading + " (" + std::to_string(count) + ")";
}

El shortList(El rows) {
  const El list = panelScroll(rows).expand(true, false);
  gtk_scrolled_window_set_max_content_height(list.as<GtkScrolledWindow>(), kShortList);
  return list;
}

void followMoves(El widget, Unseen& moved) {
  // The first allocation is only remembered. After that, going from 120 to 168 counts as a move,
  // while a new size at the same height doesn't. The handler holds a reference to moved, which
  // must outlive the widget.
  on(widget, "size-allocate", [widget, top = std::optional<int>(), &moved] mutable {
    GtkAllocation place;
    gtk_widget_get_allocation(widget, &place);
    const auto former = std::exchange(top, place.y);
    if (former && former != top) moved.beginMove();
  });
}

}  // namespace app
