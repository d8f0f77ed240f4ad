#include "ui/widgets/meetings/mobile_meetings.h"

#include "core/utils/text.h"
#include "l10n/dates.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/meetings/meeting_rooms_filters.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/syncing_line.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 640;  // a low window may be much wider

struct Item {
  MeetingModel meeting;
  std::string heading;  // of the day, above its first meeting
  std::string key() const { return meeting.rowKey(); }
  bool operator==(const Item&) const = default;
};

std::string dayName(Time start, Time now) {
  if (DateTimeUtils::isToday(start, now)) return texts.homeToday;
  if (DateTimeUtils::isTomorrow(start, now)) return texts.dash_tomorrow;
  return formatDate(start, localPattern("MMMMd", "d MMMM"));
}

std::vector<Item> byDay(const std::vector<MeetingModel>& meetings, Time now) {
  std::vector<Item> items;
  for (const MeetingModel& meeting : meetings) {
    const Time start = meeting.listingStart();
    const bool isFirst =
        items.empty() || DateTimeUtils::localDay(start) != DateTimeUtils::localDay(items.back().meeting.listingStart());
    items.push_back({meeting, isFirst ? dayName(start, now) : ""});
  }
  return items;
}

El section(const std::string& heading, El content) {
  const El whole = column(0);
  if (!heading.empty()) whole.add(text(upperCase(heading), "meetings-heading"));
  return whole.add(content);
}

/// What stands in the place of the list.
struct Notice {
  bool isKnown = false, isRecurring = false;
  std::string error;
  bool operator==(const Notice&) const = default;
};

El noticeView(const Notice& notice) {
  if (!notice.error.empty()) {
    return errorStateView(
        {.title = texts.dash_errorLoading, .message = notice.error, .retryLabel = texts.commonRetry, .onRetry = [] {
           meetingListNotifierProvider()->refresh();
         }});
  }
  const El content = column(6).align(kCenter, kCenter).expand(true, true);
  if (!notice.isKnown) return content.add(spinner(36)).css("late");
  const char* title = notice.isRecurring ? texts.meetings_noRecurring : texts.dash_noUpcoming;
  return content
      .add({icon("event_available", 64), paragraph(title, "subtitle secondary").centered().id("no-meetings"),
            paragraph(texts.dash_noUpcomingSub).centered()})
      .css("meetings-none");
}

}  // namespace

MobileMeetings::MobileMeetings() {
  if (rooms_->state().tab == MeetingRoomsTab::recurring) tab_->set(MeetingRoomsTab::recurring);
  const El tabs = row(0, {segment(MeetingRoomsTab::upcoming, texts.dash_tabUpcoming).id("tab-upcoming"),
                          segment(MeetingRoomsTab::recurring, texts.meeting_recurringBadge).id("tab-recurring")});
  gtk_box_set_homogeneous(tabs.as<GtkBox>(), TRUE);
  const El head = column(0, {tabs.css("segments"), syncingLine()}).css("mobile-meetings-tabs");
  rows_->root().id("meeting-rows").label(texts.dash_meetings);
  scroll_ = scroll(limitWidth(kWidth, column(0, {next_, rows_->root(), notice_}).css("mobile-meetings")));
  setRoot(column(0, {bar(), limitWidth(kWidth, head), scroll_.expand(true, true)}));

  watch(root(), tab_, [this](MeetingRoomsTab) {
    gtk_adjustment_set_value(gtk_scrolled_window_get_vadjustment(scroll_.as<GtkScrolledWindow>()), 0);
    refresh();
  });
  watch(root(), rooms_, [this](const auto&) { refresh(); });
  watch(root(), list_, [this](const auto&) { refresh(); });
  followMinutes(root(), [this](Time) { refresh(); });
}

El MobileMeetings::bar() {
  const El schedule = iconButton(
      "calendar_month", texts.meeting_scheduleMeeting, "schedule-quick", [this] { openScheduleMeeting(root()); }, 18);
  const El again = iconButton("refresh", texts.commonRefresh, "", [this] { list_->refresh(); }, 20);
  filterMark_ = iconButton(
      "tune", texts.meetings_filterTitle, "filter-mark", [this] { showMeetingsFilterSheet(root(), filter()); }, 20);
  const El line = row(8, {schedule.id("schedule").align(kStart, kCenter)}).css("mobile-meetings-bar");
  gtk_box_set_center_widget(line.as<GtkBox>(), text(texts.dash_meetings, "title"));
  const El end = row(4, {again.id("refresh"), filterMark_.id("filter")}).align(kEnd, kCenter);
  gtk_box_pack_end(line.as<GtkBox>(), end, FALSE, FALSE, 0);
  return column(0, {limitWidth(kWidth, line), divider()});
}

El MobileMeetings::segment(MeetingRoomsTab tab, const char* name) {
  const El button = pressable(text(name).centered(), name, "segment", [=, this] { tab_->set(tab); });
  watch(button, tab_, [=](MeetingRoomsTab shown) { setChecked(button, shown == tab); });
  return button;
}

WhichFilter MobileMeetings::filter() const {
  return tab_->state() == MeetingRoomsTab::recurring ? &MeetingRoomsView::mobileRecurring
                                                     : &MeetingRoomsView::mobileUpcoming;
}

void MobileMeetings::refresh() {
  const MeetingRoomsView view{.tab = tab_->state(), .filter = rooms_->state().*filter()};
  const UserModel* user = authNotifierProvider()->state().user();
  const Time now = std::chrono::system_clock::now();
  const auto meetings = visibleMeetings(list_->state().meetings.value_or(std::vector<MeetingModel>()), view,
                                        user ? std::optional(user->id) : std::nullopt, now);
  std::vector<MeetingModel> next;
  if (const MeetingModel* one = highlightOf(meetings, view.tab, now)) next.push_back(*one);
  showItems(next_, next, &MeetingModel::rowKey, [this](const MeetingModel& meeting) {
    return section(texts.meetings_immediateNext, nextMeetingCard(meeting, *this));
  });
  showItems(*rows_, byDay(meetings, now), &Item::key,
            [this](const Item& item) { return section(item.heading, meetingListItem(item.meeting, *this)); });
  setChecked(filterMark_, view.filter != MeetingsFilter());
  showNotice(meetings.empty());
}

void MobileMeetings::showNotice(bool isEmpty) {
  const MeetingListState& list = list_->state();
  std::vector<Notice> shown;
  if (isEmpty) shown.push_back({list.meetings.has_value(), tab_->state() == MeetingRoomsTab::recurring, list.error});
  showItems(notice_, shown, &Notice::error, noticeView);
}

}  // namespace app
