/*
 * Shows the meetings page of a narrow window as one scrolled column: the next meeting, the rest
 * grouped by day, a button for more, and a notice where there is nothing to list. The tab and the
 * filters live in the shared state of meetingRoomsProvider; presses write there, and watches bring
 * the change back. Whatever changes, be it state, list or minute, ends in refresh(), which works
 * out the whole content again and hands it to helpers that fill the boxes.
 */
#include "ui/widgets/meetings/mobile_meetings.h"

#include "core/utils/text.h"
#include "l10n/dates.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/meetings/meeting_list_parts.h"
#include "ui/widgets/meetings/meeting_rooms_filters.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 640;  // a low window may be much wider

// What one row shows. The heading belongs to it, so that the item counts as changed when midnight
// turns "Tomorrow" into "Today", though the meeting is the same.
struct Item {
  MeetingModel meeting;
  std::string heading;  // of the day, above its first meeting
  bool isPast = false;
  std::string key() const { return meeting.rowKey(); }
  bool operator==(const Item&) const = default;
};

std::string dayName(Time start, Time now) {
  if (DateTimeUtils::isToday(start, now)) return texts.homeToday;
  if (DateTimeUtils::isTomorrow(start, now)) return texts.dash_tomorrow;
  // The arguments are swapped on purpose: if now is the day after the start, the start was
  // yesterday.
  if (DateTimeUtils::isTomorrow(now, start)) return texts.meetings_yesterday;
  return formatDate(start, localPattern("MMMMd", "d MMMM"));
}

// Compares each meeting with the one before it, so the list has to come ordered by day, or a
// heading would appear twice. Two meetings today and one tomorrow get the headings "Today", "" and
// "Tomorrow"; section() leaves out the empty one.
std::vector<Item> byDay(const std::vector<MeetingModel>& meetings, bool isPast, Time now) {
  std::vector<Item> items;
  for (const MeetingModel& meeting : meetings) {
    const Time start = meeting.listingStart();
    const bool isFirst =
        items.empty() || DateTimeUtils::localDay(start) != DateTimeUtils::localDay(items.back().meeting.listingStart());
    items.push_back({meeting, isFirst ? dayName(start, now) : "", isPast});
  }
  return items;
}

El section(const std::string& heading, El content) {
  const El whole = column(0);
  if (!heading.empty()) whole.add(text(upperCase(heading), "meetings-heading"));
  return whole.add(content);
}

/// The personal room is a page of its own here.
MeetingRoomsTab tabOf(const MeetingRoomsView& view) {
  // The shared state can still name the personal room, which has no tab here. It is then read as
  // upcoming, so that one of the three tabs is marked and has a list.
  return view.tab == MeetingRoomsTab::personalRoom ? MeetingRoomsTab::upcoming : view.tab;
}

/// What stands in the place of the list.
struct Notice {
  MeetingRoomsTab tab;
  bool isPending = false;
  std::string error;
  bool operator==(const Notice&) const = default;
};

// An error goes before the spinner, and the spinner before the words for an empty list. The retry
// keeps the tab of the notice, not the one open when it is pressed.
El noticeView(const Notice& notice) {
  if (!notice.error.empty()) {
    return errorStateView({.title = texts.dash_errorLoading,
                           .message = notice.error,
                           .retryLabel = texts.commonRetry,
                           .onRetry = [tab = notice.tab] { reloadMeetings(tab); }});
  }
  const El content = column(6).align(kCenter, kCenter).expand(true, true);
  if (notice.isPending) return content.add(spinner(36)).css("late");
  return content
      .add({icon("event_available", 64),
            paragraph(emptyTextFor(notice.tab), "subtitle secondary").centered().id("no-meetings"),
            paragraph(texts.dash_noUpcomingSub).centered().visible(notice.tab != MeetingRoomsTab::previous)})
      .css("meetings-none");
}

}  // namespace

MobileMeetings::MobileMeetings() {
  const El tabs = row(0, {segment(MeetingRoomsTab::upcoming, texts.dash_tabUpcoming).id("tab-upcoming"),
                          segment(MeetingRoomsTab::recurring, texts.meeting_recurringBadge).id("tab-recurring"),
                          segment(MeetingRoomsTab::previous, texts.meetings_tabPrevious).id("tab-previous")});
  // Gives the three tabs the same width, however long their names are.
  gtk_box_set_homogeneous(tabs.as<GtkBox>(), TRUE);
  const El head = column(0, {tabs.css("segments"), syncingLine()}).css("mobile-meetings-tabs");
  rows_->root().id("meeting-rows").label(texts.dash_meetings);
  more_ = loadMoreButton(rows_->root());
  scroll_ = scroll(limitWidth(kWidth, column(0, {next_, rows_->root(), more_, notice_}).css("mobile-meetings")));
  setRoot(column(0, {bar(), limitWidth(kWidth, head), scroll_.expand(true, true)}));

  // Another tab starts at its top instead of where the last one was scrolled to. Watching through
  // tabOf leaves the position alone when just a filter changes.
  watch(root(), rooms_, tabOf, [this](MeetingRoomsTab) {
    gtk_adjustment_set_value(gtk_scrolled_window_get_vadjustment(scroll_.as<GtkScrolledWindow>()), 0);
  });
  // refresh() tells listMeetings whether the page is mapped, so it has to run again once it is.
  on(root(), "map", [this] { refresh(); });
  watch(root(), rooms_, [this](const auto&) {
    // Forget first, then refresh: both lists are filled inside refresh(), and after a change of
    // tab or filter they must not build on what was kept of the old rows.
    rowsAsRead_.forget(), nextAsRead_.forget();
    refresh();
  });
  watch(root(), list_, [this](const auto&) { refresh(); });
  watch(root(), previousMeetingsProvider(), [this](const auto&) { refresh(); });
  // Headings, countdown and the choice of the next meeting depend on the time, even when no data
  // changes.
  followMinutes(root(), [this](Time) { refresh(); });
}

El MobileMeetings::bar() {
  const El schedule = iconButton(
      "calendar_month", texts.meeting_scheduleMeeting, "schedule-quick", [this] { openScheduleMeeting(root()); }, 18);
  const El again = iconButton("refresh", texts.commonRefresh, "", [this] { return refreshMeetings(*this); }, 20);
  filterMark_ = iconButton(
      "tune", texts.meetings_filterTitle, "filter-mark", [this] { showMeetingsFilterSheet(root(), filter()); }, 20);
  const El line = row(8, {schedule.id("schedule").align(kStart, kCenter)}).css("mobile-meetings-bar");
  // As the centre widget the title stays in the middle of the bar, though one button stands on its
  // left and two on its right.
  gtk_box_set_center_widget(line.as<GtkBox>(), text(texts.dash_meetings, "title"));
  const El end = row(4, {again.id("refresh"), filterMark_.id("filter")}).align(kEnd, kCenter);
  gtk_box_pack_end(line.as<GtkBox>(), end, FALSE, FALSE, 0);
  return column(0, {limitWidth(kWidth, line), divider()});
}

El MobileMeetings::segment(MeetingRoomsTab tab, const char* name) {
  // The press doesn't mark the button itself. It changes the shared tab, and the watch below sets
  // the mark on all three, so they can't disagree.
  const El button = pressable(text(name).centered(), name, "segment", [=, this] { rooms_->openTab(tab); });
  watch(button, rooms_, tabOf, [=](MeetingRoomsTab shown) { setChecked(button, shown == tab); });
  return button;
}

// Returns which member of the shared view holds the filter, not its value. So refresh() can read
// it, and the filter sheet can be told which one it is about.
WhichFilter MobileMeetings::filter() const {
  const MeetingRoomsView& view = rooms_->state();
  if (view.isPrevious()) return &MeetingRoomsView::mobilePrevious;
  return view.tab == MeetingRoomsTab::recurring ? &MeetingRoomsView::mobileRecurring
                                                : &MeetingRoomsView::mobileUpcoming;
}

void MobileMeetings::refresh() {
  // A view of its own, with the tab as shown here and this window's filter in the general `filter`
  // field, where the shared state is left as it is.
  const MeetingRoomsView view{.tab = tabOf(rooms_->state()), .filter = rooms_->state().*filter()};
  const Time now = std::chrono::system_clock::now();
  const auto [meetings, error, isPending, offersMore] = listMeetings(view, gtk_widget_get_mapped(root()), now);
  std::vector<MeetingModel> next;
  // A list of none or one, as showIn takes a list. Previous meetings get no such card.
  if (const MeetingModel* one = highlightOf(meetings, view.tab, now); one && !view.isPrevious()) next.push_back(*one);
  nextAsRead_.showIn(next_, next, &MeetingModel::rowKey, [this](const MeetingModel& meeting) {
    return section(texts.meetings_immediateNext, nextMeetingCard(meeting, *this));
  });
  rowsAsRead_.showIn(*rows_, byDay(meetings, view.isPrevious(), now), &Item::key, [this](const Item& item) {
    return section(item.heading, meetingListItem(item.meeting, *this, item.isPast));
  });
  // The filter button is marked as soon as the filter differs from the default one.
  setChecked(filterMark_, view.filter != MeetingsFilter());
  more_.visible(offersMore);
  std::vector<Notice> shown;
  // An error of the previous meetings is shown even below rows that are already there. In the
  // other tabs an error gets a notice when the list is empty or still pending.
  if (meetings.empty() || isPending || (view.isPrevious() && !error.empty()))
    shown.push_back({view.tab, isPending, error});
  showItems(notice_, shown, &Notice::error, noticeView);
}

}  // namespace app
