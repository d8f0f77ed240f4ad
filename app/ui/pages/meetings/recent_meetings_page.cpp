/*
 * Lists the meetings this device remembers. refresh() reads them from storage and shows either the
 * cards or a notice that there are none; it runs when the page is built, when it comes into view
 * and after the history is cleared. Pressing a card leads a signed-in user to the details of the
 * meeting and anyone else to the guest form.
 */
#include "ui/pages/meetings/recent_meetings_page.h"

#include "core/utils/text.h"
#include "l10n/dates.h"
#include "providers/app_router.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 640;

El nothingYet() {
  const El join = button(texts.recent_joinAMeeting, "filled", [] { appRouterProvider()->push("/guest-join"); });
  return column(12, {icon("history", 64).css("secondary"), paragraph(texts.recentNoRecent, "title").centered(),
                     paragraph(texts.recent_emptySub, "secondary").centered(), join.id("join").align(kCenter)})
      .css("meeting-rooms-notice");
}

}  // namespace

RecentMeetingsPage::RecentMeetingsPage()
    : clear_(iconButton(
          "delete_sweep", texts.recent_clearHistory, "", [this] { return clear(); }, 20)),
      cards_(El(column(12)).role(ATK_ROLE_LIST).label(texts.recent_title)),
      none_(nothingYet()) {
  const El back = iconButton("arrow_back", texts.commonGoBack, "", [] { appRouterProvider()->popOrGo("/home"); }, 20);
  const El bar = row(8, {back.id("back"), text(texts.recent_title, "title").expand(), clear_.id("clear-history")});
  const El content = column(0, {cards_, none_}).css("details-content");
  setRoot(column(0, {bar.css("details-bar"), scroll(limitWidth(kWidth, content)).expand(true, true)}).css("page"));
  // Nothing here watches the storage, so a meeting joined since the last look appears only through
  // this.
  on(root(), "map", [this] { refresh(); });
  refresh();
}

void RecentMeetingsPage::refresh() {
  const auto meetings = storage_->getRecentMeetings();
  showItems(cards_, meetings, &RecentMeeting::meetingUuid,
            [this](const RecentMeeting& meeting) { return meetingCard(meeting); });
  clear_.visible(!meetings.empty());
  none_.visible(meetings.empty());
}

// Builds a card with two separate buttons side by side, one to open the meeting and one to copy
// its id, so that copying doesn't open it as well.
El RecentMeetingsPage::meetingCard(const RecentMeeting& meeting) {
  const std::string id = meeting.displayId(), when = formatDate(meeting.joinedAt, localPattern("yMMMd")) + " • " +
                                                     formatDate(meeting.joinedAt, localPattern("jm"));
  const El words =
      column(2, {text(meeting.title, "strong"), text(leftToRight(id), "secondary"), text(when, "caption")});
  // The name is optional, so it is tested before it is dereferenced; a guest without a stored name
  // gets no extra line.
  if (meeting.wasGuest && meeting.guestDisplayName) {
    words.add(text(texts.recent_asGuest(*meeting.guestDisplayName), "caption"));
  }
  // The meeting is captured by value: the reference points into the list read by refresh(), which
  // is gone when the card is pressed.
  const El opener = pressable(row(12, {signBox("videocam", 20, "meeting-tile"), words.expand()}), meeting.title,
                              "meeting-open", [this, meeting] { open(meeting); });
  const El copy = iconButton(
      "content_copy", texts.home_copyId, "",
      [this, id] {
        copyToClipboard(id);
        showAppToast(root(), texts.meetingIdCopied);
      },
      18);
  return row(4, {opener.id("recent-meeting").expand(),
                 copy.label(texts.home_copyId + (": " + meeting.title)).align(kEnd, kCenter),
                 icon("chevron_right", 20).css("secondary")})
      .css("card recent-card");
}

void RecentMeetingsPage::open(const RecentMeeting& meeting) {
  // Whether someone is signed in is asked at the press, not when the card is built, so a card made
  // before signing in still leads to the right place. The details are opened by meetingUuid, while
  // the guest form is prefilled with the id shown on the card.
  if (authNotifierProvider()->state().user()) return openMeetingDetails(root(), meeting.meetingUuid);
  appRouterProvider()->push("/guest-join", ValueMap{{"prefillId", meeting.displayId()}});
}

Task<void> RecentMeetingsPage::clear() {
  const auto yes = co_await showAppConfirm(root(), {.title = texts.recent_clearHistory,
                                                    .message = texts.recent_clearConfirm,
                                                    .confirmLabel = texts.recent_clear,
                                                    .kind = AppModalKind::destructive});
  if (yes != true) co_return;
  storage_->clearRecentMeetings();
  // Clearing the storage doesn't change the page by itself.
  refresh();
}

}  // namespace app
