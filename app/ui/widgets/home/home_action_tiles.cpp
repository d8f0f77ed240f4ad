/*
 * Lays out the tiles that lead into a meeting, and a small menu that decides what the start tile
 * does. The menu's first two choices only set instant_ through startInstead(); start() reads it at
 * the next press and calls the matching action. The other choices act at once on the user's own
 * room. The actions get the page passed to the constructor as the one who asks, so that page has
 * to outlive the tiles.
 */
#include "ui/widgets/home/home_action_tiles.h"

#include "providers/app_router.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

// Drawn by hand as the content of a menu item; `checked` has to agree with the item's own
// `selected`.
El radio(const std::string& label, bool checked) {
  const char* symbol = checked ? "radio_button_checked" : "radio_button_unchecked";
  return row(12, {icon(symbol, 20).css("tick", checked), text(label)});
}

}  // namespace

// `look` serves as the style class of the square and as the id of the whole tile, so it should
// differ between tiles that stand together. `size` is the side of the square alone; the name below
// adds to the height.
El homeTile(const char* look, const char* symbol, const std::string& name, int size, Action onClick) {
  const El square = signBox(symbol, 28, "home-tile").css(look).size(size, size).align(kCenter);
  return pressable(column(8, {square, paragraph(name, "strong").centered()}), name, "home-quick", std::move(onClick))
      .id(look);
}

HomeActionTiles::HomeActionTiles(Component& page) : page_(page) {
  const auto tile = [](const char* look, const char* symbol, const std::string& name, Action onClick) {
    return homeTile(look, symbol, name, 64, std::move(onClick));
  };
  const El startTile = tile("start", "videocam", texts.homeStartMeeting, [this] { return start(); });
  // The empty row of width 24 stands before the start tile as a counterweight to the menu button
  // after it, so that the button doesn't push the tile to one side.
  const El menu = typeMenu().align(kEnd, kEnd), balance = row(0).size(24, -1);
  setRoot(flow(56,
               {
                   row(0, {balance, startTile, menu}),
                   tile("join", "add", texts.commonJoin, [] { appRouterProvider()->push("/guest-join"); }),
                   tile("schedule", "calendar_clock", texts.home_scheduleShort,
                        [this] { openScheduleMeeting(page_.root()); }),
                   tile("recordings", "video_library", texts.room_recording, HomeActions::openRecordings),
               },
               kCenter)
              .css("home-tiles")
              .align(kCenter));
}

// Looks at instant_ when pressed, so the tile needn't be rebuilt after a choice in the menu.
Task<void> HomeActionTiles::start() {
  return instant_ ? HomeActions::startInstantMeeting(page_) : HomeActions::startPersonalRoom(page_);
}

El HomeActionTiles::typeMenu() {
  // A function and not a finished list: the marks and the user's id are read when it is called,
  // and not when the tiles are built.
  const auto items = [this] {
    std::vector<MenuItem<Choice>> items{
        {Choice::instant,
         texts.home_automaticallyGenerated,
         "",
         {.selected = instant_, .content = radio(texts.home_automaticallyGenerated, instant_)}},
        {Choice::personal,
         texts.home_personalMeetingRoom,
         "",
         {.selected = !instant_, .content = radio(texts.home_personalMeetingRoom, !instant_)}},
    };
    const UserModel* user = authNotifierProvider()->state().user();
    const std::string id = user ? user->formattedPmi() : "";
    // Without a signed-in user, or without an id, the menu ends after the two ways to start, as
    // the rest concerns the user's own room.
    if (!id.empty()) {
      const El number = text(id, "secondary");
      // Keeps the groups of digits in order where the interface runs from right to left.
      gtk_widget_set_direction(number, GTK_TEXT_DIR_LTR);
      const El copyId = row(12, {icon("content_copy", 20), text(texts.home_copyId).expand(), number});
      items.push_back({Choice::copyId, texts.home_copyId, "", {.divider = true, .content = copyId}});
      items.push_back({Choice::copyInvitation, texts.home_copyInvitation, "mail"});
      items.push_back({Choice::settings, texts.home_meetingRoomSettings, "settings"});
    }
    return items;
  };
  // type_ has to be set before startInstead() can rename it. Its first name is that of the
  // personal room, in keeping with instant_, which begins as false.
  type_ = iconButton("keyboard_arrow_down", texts.home_personalMeetingRoom, "home-type", nullptr, 16).id("start-type");
  return anchoredMenuButton(type_, items, [this](Choice choice) { return choose(choice); }, {.maxWidth = 340});
}

// Changes the flag and the button's name together, so that label and tooltip tell what the start
// tile will do.
void HomeActionTiles::startInstead(bool instant) {
  instant_ = instant;
  const char* name = instant ? texts.home_automaticallyGenerated : texts.home_personalMeetingRoom;
  type_.label(name).tooltip(name);
}

Task<void> HomeActionTiles::choose(Choice choice) {
  switch (choice) {
    case Choice::instant:
      startInstead(true);
      break;
    case Choice::personal:
      startInstead(false);
      break;
    case Choice::copyId:
      HomeActions::copyMeetingId(page_);
      break;
    case Choice::copyInvitation:
      // The one choice that waits, because the invitation needs the room's details from the
      // server.
      co_await HomeActions::copyInvitation(page_);
      break;
    case Choice::settings:
      HomeActions::showRoomInfo(page_);
  }
}

}  // namespace app
