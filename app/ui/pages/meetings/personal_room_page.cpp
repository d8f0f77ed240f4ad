/*
 * Shows the personal room tab as a page of its own, at most 680 wide, scrolling beneath a header
 * that stays in place.
 */
#include "ui/pages/meetings/personal_room_page.h"

#include "toolkit/widgets/fitting.h"
#include "ui/widgets/meetings/personal_room/personal_room_tab.h"
#include "ui/widgets/settings/settings_frame.h"

using namespace ui;

namespace app {

El personalRoomPage() {
  const El room = scroll(limitWidth(680, make<PersonalRoomTab>().css("room-page")));
  return column(0, {settingsHeader(texts.home_personalMeetingRoom), divider(), room.expand(true, true)})
      .css("meeting-rooms-page");
}

}  // namespace app
