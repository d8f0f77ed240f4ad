/*
 * Shows one meeting beside a list: title, day, times, host and people, or a notice when none is
 * chosen. The caller passes the meeting to show(), which wraps it in a Shown and lets showItems()
 * build the body through details(). The panel's buttons don't change the body directly; they write
 * `selected` or `opened` in meetingRoomsProvider(), and the body changes when show() is called
 * again.
 */
#include "ui/widgets/meetings/details/meeting_details_panel.h"

#include "l10n/texts.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "toolkit/widgets/fitting.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/meeting_times.h"

using namespace ui;

namespace app {

namespace {

El line(const char* symbol, const char* name, El value) {
  const int width = widthForText(94);  // for the longest word; some languages need two lines
  const El label = atMost(width, paragraph(name, "secondary")).size(width, -1).align(kStart, kCenter);
  return row(10, {signBox(symbol, 16, "details-icon"), label, value.expand().align(kFill, kCenter)});
}
El line(const char* symbol, const char* name, const std::string& value) { return line(symbol, name, paragraph(value)); }

// sessionParticipants wins even when it is 0, since the test is for presence and not for the
// number.
std::string peopleIn(const MeetingModel& meeting) {
  return meeting.sessionParticipants ? texts.meetings_participantsCount(*meeting.sessionParticipants)
                                     : texts.meetings_invitedCount(meeting.invitedCount);
}

// Equality compares the meeting, isPast and the text size, so a new text size makes the same
// meeting differ from what was shown.
struct Shown {
  MeetingModel meeting;
  bool isPast = false;
  double textSize = textFactor();  // the names' width depends on it
  std::string key() const { return meeting.rowKey(); }
  bool operator==(const Shown&) const = default;
};

El details(const Shown& shown) {
  const MeetingModel& meeting = shown.meeting;
  const Time start = meeting.listingStart();
  const auto end = meeting.effectiveEnd();
  const El day = text("");
  followMinutes(day, [=](Time now) { day.text(dayOrToday(start, now)); });
  const El lines = column(14, {line("calendar_today", texts.meeting_dateLabel, day),
                               line("schedule", texts.adminColTime, clockTimes(start, std::nullopt))});
  if (meeting.sessionId) {
    lines.add({line("schedule", texts.meetings_sessionStart, dayAndTime(start)),
               line("schedule", texts.meetings_sessionEnd, end ? dayAndTime(*end) : texts.meetings_sessionOngoing)});
  }
  if (shown.isPast && end) lines.add(line("timer", texts.meeting_duration, lengthInMinutes(start, *end)));
  lines.add({line("public", texts.meeting_timeZone, gmtOffset(start)),
             line("person", texts.meeting_host, meeting.hostFullName()),
             line("group", texts.room_participants, peopleIn(meeting))});
  const El title = row(12, {meetingTile(), paragraph(meeting.title, "strong").expand()});
  // The id is copied into the handler, since `shown` is just a reference and the button outlives
  // this call.
  const El more = button(texts.meeting_showDetails, "outlined pane-button", [id = meeting.meetingUuid] {
    meetingRoomsProvider()->update([&](auto& view) { view.opened = id; });
  });
  return column(16, {title, divider(), lines, more.id("show-details")});
}

}  // namespace

MeetingDetailsPanel::MeetingDetailsPanel()
    : close_(iconButton(
          "close", texts.commonClose, "",
          [] { meetingRoomsProvider()->update([](auto& view) { view.selected.clear(); }); }, 18)),
      body_(column(0).css("details-body")),
      none_(text(texts.meetings_noneSelected, "secondary").align(kCenter, kCenter).expand(true, true)) {
  const El head = row(8, {text(texts.meeting_detailsTitle, "strong").expand(), close_.id("close-details")});
  setRoot(column(0, {head.css("details-head"), divider(), scroll(body_).expand(true, true), none_}));
  root().css("details-panel").role(ATK_ROLE_PANEL).label(texts.meeting_detailsTitle);
  // Follows the selection, not show(): the close button is there while `selected` isn't empty.
  watch(root(), meetingRoomsProvider(), &MeetingRoomsView::selected,
        [this](const std::string& selected) { close_.visible(!selected.empty()); });
}

// showItems() takes a list, so the meeting goes in as a list of one, or of none to empty the body.
void MeetingDetailsPanel::show(const std::optional<MeetingModel>& meeting, bool isPast) {
  std::vector<Shown> shown;
  if (meeting) shown.push_back({*meeting, isPast});
  showItems(body_, shown, &Shown::key, details);
  none_.visible(!meeting);
  // body_ sits inside the scrolling widget made in the constructor. That ancestor is what gets
  // hidden, so that it doesn't share the height with none_, as both expand.
  El(gtk_widget_get_ancestor(body_, GTK_TYPE_SCROLLED_WINDOW)).visible(meeting.has_value());
}

}  // namespace app
