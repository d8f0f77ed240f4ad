/*
 * Builds the home page for a narrow window: a header that stays in place, and below it a scrolled
 * column with the tiles and the coming meetings as cards. The avatar and today's date renew
 * themselves, the one with the signed-in state and the other by the minute. Whatever is pressed
 * acts on behalf of `page`, which the handlers hold by reference, so it has to outlive them.
 */
#include "ui/widgets/home/mobile_home.h"

#include "l10n/dates.h"
#include "providers/app_router.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/home/home_action_tiles.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/home/personal_meeting_sheet.h"
#include "ui/widgets/home/upcoming_meetings_table.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/meeting_times.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 640;  // a low window may be much wider

// `place` stays in the header while its content is replaced, so a change of the user doesn't
// disturb the layout around it. With nobody signed in, the avatar gets neither picture nor
// initials.
El avatar() {
  const El place = column(0).align(kStart, kCenter);
  watch(place, authNotifierProvider(), [place](const AuthState& auth) {
    const UserModel* user = auth.user();
    place.clear().add(make<UserAvatar>(UserAvatarOptions{
        .radius = 28,
        .profilePictureUrl = user ? user->profilePictureUrl.value_or("") : "",
        .label = user ? user->initials() : "",
    }));
  });
  return place;
}

El menu(Component& page) {
  enum class Choice { personalRoom, scan };
  const auto items = [] {
    return std::vector<MenuItem<Choice>>{{Choice::personalRoom, texts.home_meetingWithPersonalId},
                                         {Choice::scan, texts.home_scanQrCode}};
  };
  return anchoredMenuButton(
      iconButton("more_horiz", texts.commonMore, "", nullptr).id("home-more"), items, [&page](Choice choice) {
        // Both actions return a task, so one handler can pass on either. Scanning is done for
        // `page`, and so is what is chosen in the sheet.
        return choice == Choice::scan ? HomeActions::scanQrCode(page) : showPersonalMeetingSheet(page);
      });
}

El header(Component& page) {
  const El today = text("", "secondary");
  // The handler holds its own handle to the label, as the local one ends with this function.
  followMinutes(today, [today](auto now) {
    today.text(texts.homeToday + (comma() + formatDate(now, localPattern("yMMMd", "d MMM yyyy"))));
  });
  const El words = column(2, {text(texts.navHome, "title"), today}).align(kFill, kCenter);
  const El content = row(12, {avatar(), words.expand(), menu(page).align(kEnd, kCenter)});
  // The width is limited inside the outer column, so in a window of 900 the header still spans all
  // of it while its content keeps to 640, in line with the cards below.
  return column(0, {limitWidth(kWidth, content.css("home-header-content"))}).css("home-header");
}

El quickActions(Component& page) {
  // There is no menu beside the start tile here, unlike in HomeActionTiles: it goes to the user's
  // own room, and a meeting with a new id isn't offered.
  const El tiles =
      row(0, {
                 homeTile("start", "videocam", texts.meeting_startMeeting, 56,
                          [&page] { return HomeActions::startPersonalRoom(page); }),
                 homeTile("join", "add", texts.commonJoin, 56, [] { appRouterProvider()->push("/guest-join"); }),
                 homeTile("schedule", "calendar_clock", texts.home_scheduleShort, 56,
                          [&page] { openScheduleMeeting(page.root()); }),
             });
  // Gives the three tiles equal shares of the width, however long their names are in the current
  // language.
  gtk_box_set_homogeneous(tiles.as<GtkBox>(), TRUE);
  return tiles;
}

}  // namespace

MobileHome::MobileHome(Component& page) {
  const El content =
      column(32, {quickActions(page), make<UpcomingMeetingsTable>(page, UpcomingMeetingsTable::Form::cards)});
  // The header is outside the scrolled part, so it stays visible while the cards move.
  setRoot(column(0, {header(page), scroll(limitWidth(kWidth, content.css("mobile-home"))).expand(true, true)}));
  root().expand(true, true);
}

}  // namespace app
