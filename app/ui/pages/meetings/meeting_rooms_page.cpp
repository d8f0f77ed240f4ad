/*
 * Shows the meetings of the chosen tab as a list grouped by day, with a highlighted meeting above
 * and, in a wide enough window, a details panel beside it. The personal room tab takes the place
 * of the list. The tab and the selected row live in rooms_; the buttons change that state and the
 * page follows it. Changes of the meetings, the window, the text size and the minute lead to
 * refresh(), which has listMeetings() decide what to show and then fills rows, panel and notices.
 */
#include "ui/pages/meetings/meeting_rooms_page.h"

#include <algorithm>
#include <map>

#include "toolkit/widgets/fitting.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/meetings/meeting_list_parts.h"
#include "ui/widgets/meetings/meeting_rooms_filters.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/personal_room/personal_room_tab.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 922, kDetailsWidth = 298;

/// The details stand beside the list where that leaves it enough room.
bool showsDetails(Size window) { return isWideLayout(window) && window.width >= widthForText(900); }

// One line of the list. Equality covers every field, so a row also counts as changed when only its
// heading, its place in the day or the room for the panel differs. hasPanel is read from the
// window when the row is made, unless it is given.
struct Row {
  MeetingModel meeting;
  bool isPast = false;
  std::string heading;  // of the day, above its first meeting
  bool isLast = false;  // of the day
  bool hasPanel = showsDetails(windowSize()->state());
  std::string key() const { return meeting.rowKey(); }
  bool operator==(const Row&) const = default;
};

// A day that is neither `today` nor `other` is the neighbouring one: yesterday among previous
// meetings, tomorrow among the rest.
const char* headingFor(MeetingDay day, bool previous) {
  if (day == MeetingDay::today) return texts.homeToday;
  if (day == MeetingDay::other) return texts.meetings_others;
  return previous ? texts.chat_yesterday : texts.dash_tomorrow;
}

/// The meetings of a day stand together, whatever lies between them.
std::vector<Row> rowsFor(const std::vector<MeetingModel>& meetings, MeetingRoomsTab tab, Time now) {
  // The map puts the days in the order of the MeetingDay values; within a day the meetings keep
  // the order they came in. For A today, B other, C today, A and C stand together: A gets the
  // heading and C is the last. The pointers hold only while `meetings` lives, so the rows copy
  // what they point to.
  std::map<MeetingDay, std::vector<const MeetingModel*>> days;
  for (const MeetingModel& meeting : meetings) days[dayOf(meeting, tab, now)].push_back(&meeting);
  std::vector<Row> rows;
  rows.reserve(meetings.size());
  for (const auto& [day, meetingsThen] : days) {
    const std::size_t first = rows.size();
    for (const MeetingModel* meeting : meetingsThen) rows.push_back({*meeting, tab == MeetingRoomsTab::previous});
    // A day is in the map only because a meeting was put there, so this row exists. A lone meeting
    // gets both the heading and isLast.
    rows[first].heading = headingFor(day, tab == MeetingRoomsTab::previous);
    rows.back().isLast = true;
  }
  return rows;
}

// Pressing only changes the state. The mark comes from watching it, so it is right also when the
// tab is changed from somewhere else.
El tabButton(MeetingRoomsTab tab, const char* name) {
  const auto rooms = meetingRoomsProvider();
  const El button = pressable(text(name).centered(), name, "room-tab", [=] { rooms->openTab(tab); });
  watch(button, rooms, &MeetingRoomsView::tab, [=](MeetingRoomsTab shown) { setChecked(button, shown == tab); });
  return button;
}

}  // namespace

MeetingRoomsPage::MeetingRoomsPage() {
  // highlight_ and more_ must be set before `meetings` takes them in, and notices() sets the other
  // parts refresh() writes to. All of them have to exist before the callbacks below can run.
  highlight_ = column(0);
  more_ = loadMoreButton(rows_->root());
  const El meetings = column(0, {meetingRoomsFilters(*this), highlight_, rows_->root(), more_, notices()});
  const El room = make<PersonalRoomTab>(), content = column(0, {heading(), syncingLine(), meetings, room});
  rows_->root().id("meeting-rows").label(texts.dash_meetings);
  scroll_ = scroll(limitWidth(kWidth, content.css("meeting-rooms")));
  const El details = limitWidth(kDetailsWidth, details_->root()).size(kDetailsWidth, -1).expand(false, true);
  setRoot(row(0, {scroll_.expand(true, true), details}));
  // Takes any arguments and ignores them, so that the same lambda serves watchers of different
  // values and a plain call.
  const auto showParts = [=, this](auto&&...) {
    const bool isRoom = rooms_->state().tab == MeetingRoomsTab::personalRoom;
    meetings.visible(!isRoom);
    room.visible(isRoom);
    details.visible(showsDetails(windowSize()->state()));
    details_->root().visible(!isRoom);  // its place stays, or all beside it would move
  };
  const auto showAll = [=, this](auto&&...) {
    showParts();
    refresh();
  };
  watch(root(), windowSize(), showsDetails, showAll);
  watch(root(), textSize(), showAll);
  watch(root(), rooms_, &MeetingRoomsView::tab, showParts);
  // Watched apart from the rest of the state, since choosing a row changes rooms_ too and must not
  // throw the list back to the top.
  watch(root(), rooms_, &MeetingRoomsView::tab, [this](MeetingRoomsTab) {
    gtk_adjustment_set_value(gtk_scrolled_window_get_vadjustment(scroll_.as<GtkScrolledWindow>()), 0);
  });
  on(root(), "map", [this] { refresh(); });
  // Another tab or selection starts afresh, so what was remembered of the rows is dropped before
  // they are shown. Changes of list_ or previous_ and the passing minutes refresh without
  // forgetting.
  watch(root(), rooms_, [this](const auto&) {
    rowsAsRead_.forget(), highlightAsRead_.forget();
    refresh();
  });
  watch(root(), list_, [this](const auto&) { refresh(); });
  watch(root(), previous_, [this](const auto&) { refresh(); });
  followMinutes(root(), [this](Time) { refresh(); });
}

El MeetingRoomsPage::heading() {
  const El schedule =
      button(texts.meeting_scheduleMeeting, "filled schedule-button", [this] { openScheduleMeeting(root()); });
  const El tabs = flow(8, {
                              tabButton(MeetingRoomsTab::upcoming, texts.dash_tabUpcoming).id("tab-upcoming"),
                              tabButton(MeetingRoomsTab::recurring, texts.meeting_recurringBadge).id("tab-recurring"),
                              tabButton(MeetingRoomsTab::previous, texts.meetings_tabPrevious).id("tab-previous"),
                              tabButton(MeetingRoomsTab::personalRoom, texts.home_personalMeetingRoom).id("tab-room"),
                          });
  return column(16, {ends(12, text(texts.meetings_roomsTitle, "headline"), schedule.id("schedule")), tabs});
}

/// What stands in the place of the list.
El MeetingRoomsPage::notices() {
  loading_ = column(0, {spinner(24).align(kCenter)}).css("meeting-rooms-notice late");
  empty_ = text("", "secondary meeting-rooms-notice").id("no-meetings").align(kCenter);
  reason_ = paragraph("", "secondary").centered();
  // The tab is read when the button is pressed, so the retry concerns the one on view then.
  const El retry = button(texts.commonRetry, "quiet", [this] { reloadMeetings(rooms_->state().tab); });
  failure_ = column(8, {reason_, retry.id("retry").align(kCenter)}).css("meeting-rooms-notice");
  return column(0, {loading_, empty_, failure_});
}

void MeetingRoomsPage::refresh() {
  const MeetingRoomsView& view = rooms_->state();
  const Time now = std::chrono::system_clock::now();
  const auto [meetings, error, isPending, offersMore] = listMeetings(view, gtk_widget_get_mapped(root()), now);

  std::vector<Row> highlight;
  // The highlight is a list of one or none, so that an empty one clears the card. The meeting also
  // keeps its place in the rows below.
  if (const MeetingModel* one = highlightOf(meetings, view.tab, now)) highlight.push_back({*one, view.isPrevious()});
  highlightAsRead_.showIn(highlight_, highlight, &Row::key,
                          [this](const Row& one) { return highlightCard(one.meeting, *this, one.isPast); });
  rowsAsRead_.showIn(*rows_, rowsFor(meetings, view.tab, now), &Row::key, [this](const Row& one) {
    const bool isFirst = !one.heading.empty();
    const El cell = column(0).css("meeting-cell").css("first", isFirst).css("last", one.isLast);
    if (isFirst) cell.add(text(one.heading, "strong meeting-day"));
    return cell.add(meetingRow(one.meeting, *this, one.isPast, one.hasPanel));
  });

  // If the selected meeting is no longer listed, the first one is shown instead, while
  // view.selected stays as it was. In an empty list `shown` is the end and must not be
  // dereferenced, hence the test for emptiness below.
  const auto selected = std::ranges::find(meetings, view.selected, &MeetingModel::rowKey);
  const auto shown = selected == meetings.end() ? meetings.begin() : selected;
  details_->show(meetings.empty() ? std::nullopt : std::optional(*shown), view.isPrevious());

  loading_.visible(isPending);
  // Emptiness is claimed only when nothing is pending and nothing failed. An error, on the other
  // hand, can stand below rows that are already there.
  empty_.text(emptyTextFor(view.tab)).visible(meetings.empty() && !isPending && error.empty());
  reason_.text(error);
  failure_.visible(!error.empty());
  more_.visible(offersMore);
}

}  // namespace app
