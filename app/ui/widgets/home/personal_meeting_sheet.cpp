/*
 * Shows a sheet for the user's own room and carries out what is chosen in it. The buttons only
 * close the sheet with a Choice, and showPersonalMeetingSheet() acts on that once the sheet has
 * answered. Copying the id is the exception: it happens at once and leaves the sheet open. The
 * actions ask on behalf of `page` and not of the sheet, so `page` has to last until they are done.
 */
#include "ui/widgets/home/personal_meeting_sheet.h"

#include "core/utils/text.h"
#include "providers/auth/auth_provider.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/meetings/meeting_row.h"

using namespace ui;

namespace app {

namespace {

// The answers the sheet can give. Closing it without one of them yields an empty optional.
enum class Choice { start, invite, settings };

El idBox(Component& page) {
  const UserModel* user = authNotifierProvider()->state().user();
  const El copy = pressable(row(6, {icon("content_copy", 16), text(texts.chat_copy)}), texts.home_copyId,
                            "own-room-copy", [&page] { HomeActions::copyMeetingId(page); });
  const El head = row(12, {text(upperCase(texts.room_meetingId), "caption").expand(), copy.id("copy-id")});
  // Shown in its formatted shape and from left to right in any language, while the button above
  // copies the id as it is stored. Without a user the line is blank.
  return column(8, {head, text(leftToRight(user ? user->formattedPmi() : ""), "own-room-id").align(kCenter)})
      .css("own-room-box");
}

// `name` is both the visible text and the name of the button; `look` may be empty for a plain one.
El action(const char* symbol, const char* name, const char* look, Action onClick) {
  const El sign = signBox(symbol, 20, "own-room-sign");
  return pressable(row(12, {sign, text(name, "strong").expand()}), name, "own-room-action", std::move(onClick))
      .css(look);
}

El content(Component& page, const Close<Choice>& close) {
  // The inner function takes `close` by copy. It is called long after content() has returned, when
  // a reference to the parameter might no longer hold.
  const auto choose = [&close](Choice choice) { return [close, choice] { close(choice); }; };
  const El start =
      action("videocam-fill", texts.meeting_startMeeting, "primary", choose(Choice::start)).id("start-room");
  const El others = column(
      0, {
             action("send", texts.hosts_sendInvitation, "", choose(Choice::invite)).id("invite"),
             divider(),
             action("settings", texts.home_meetingRoomSettings, "", choose(Choice::settings)).id("room-settings"),
         });
  // Closes with no choice, which matches none of the cases in showPersonalMeetingSheet().
  const El cancel = appModalSecondaryButton([close] { close(std::nullopt); }).id("cancel");
  start.focus();
  return column(16,
                {
                    row(0).css("own-room-handle").align(kCenter),
                    column(4, {paragraph(texts.home_personalMeetingRoom, "modal-title").centered(),
                               paragraph(texts.home_shareIdToInviteSheet, "secondary").centered()}),
                    idBox(page),
                    start,
                    others.css("own-room-box group"),
                    cancel,
                })
      .label(texts.home_personalMeetingRoom);
}

}  // namespace

Task<void> showPersonalMeetingSheet(Component& page) {
  const auto choice =
      co_await showAppModal<Choice>(page.root(), [&](Close<Choice> close) { return content(page, close); });
  // At most one of these applies, since `choice` doesn't change in between. An empty one equals
  // none of them, and the function just ends.
  if (choice == Choice::start) co_await HomeActions::startPersonalRoom(page);
  if (choice == Choice::invite) co_await HomeActions::sendInvitation(page);
  if (choice == Choice::settings) HomeActions::showRoomInfo(page);
}

}  // namespace app
