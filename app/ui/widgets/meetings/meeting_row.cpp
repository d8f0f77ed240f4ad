/*
 * Builds the widgets that show one meeting: a row and a highlight card for the wide page, a list
 * item and a next-meeting card for the narrow one. They share small helpers for the title, the
 * role, the number of people and the countdown. A press either writes the meeting's key to the
 * shared view in meetingRoomsProvider or opens the details by the meeting's id. The texts are
 * taken from the meeting when a widget is built; of those made here, the countdown alone is
 * renewed as the minutes pass.
 */
#include "ui/widgets/meetings/meeting_row.h"

#include "l10n/texts.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/meetings/meeting_buttons.h"
#include "ui/widgets/meetings/meeting_times.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

// With nobody signed in the answer is no, and roleIn then shows the participants' word.
bool isHostedByUser(const MeetingModel& meeting) {
  const UserModel* user = authNotifierProvider()->state().user();
  return user && meeting.isHost(user->id);
}

El titleOf(const MeetingModel& meeting, const char* look) { return text(meeting.title, look).tooltip(meeting.title); }

El roleIn(const MeetingModel& meeting, const char* look) {
  return text(isHostedByUser(meeting) ? texts.meeting_host : texts.room_participants, look);
}

El peopleIn(const MeetingModel& meeting) {
  // A known number of session participants wins even when it is 0; the invited count stands in
  // where there is none at all. With 0 in the session and 5 invited, 0 is shown.
  return text(texts.meetings_participantsCount(meeting.sessionParticipants.value_or(meeting.invitedCount)), "caption");
}

/// When it begins, and how soon.
std::vector<El> countdown(const MeetingModel& meeting) {
  // Both start empty and are filled by followMinutes. The lambda holds copies of the two handles,
  // which stand for the same widgets as those returned, so later changes reach the card.
  const El when = paragraph("", "secondary"), left = text("", "meeting-role");
  followMinutes(when, [=](Time now) {
    when.text(comingTime(meeting, now));
    left.text(startsIn(meeting, now)).visible(!startsIn(meeting, now).empty());
  });
  return {when, left};
}

// The lambda keeps a copy of the id, since the meeting is a reference that may be gone when the
// press comes. The page is held by reference and has to outlive the widget.
El opensDetails(El content, const MeetingModel& meeting, Component& page, const char* look) {
  return pressable(content, meeting.title, look,
                   [&page, id = meeting.meetingUuid] { openMeetingDetails(page.root(), id); });
}

}  // namespace

El meetingTile() { return signBox("groups", 20, "meeting-tile"); }

El signBox(const char* symbol, int size, const char* look) {
  // The icon expands to sit in the middle. In GTK that wish passes up to the parents, so the box
  // itself is told not to expand and keeps its own size.
  const El sign = icon(symbol, size).align(kCenter, kCenter).expand(true, true);
  return row(0, {sign}).css(look).align(kStart, kCenter).expand(false, false);
}

El meetingRow(const MeetingModel& meeting, Component& page, bool isPast, bool hasPanel) {
  const std::string when = isPast ? pastTime(meeting) : dayAndTime(meeting.listingStart());
  const El about = flow(8, {paragraph(when, "caption"), roleIn(meeting, "caption meeting-role"), peopleIn(meeting)});
  const El content = row(12, {meetingTile(), column(2, {titleOf(meeting, "strong"), about}).expand()});
  const auto select = [key = meeting.rowKey()] {
    meetingRoomsProvider()->update([&](auto& view) { view.selected = key; });
  };
  const El open = hasPanel ? pressable(content, meeting.title, "meeting-open", select)
                           : opensDetails(content, meeting, page, "meeting-open");
  // A press just writes the key; the mark comes from the watch on `selected`. So choosing another
  // row takes the mark off this one, and a selection made elsewhere shows here too.
  if (hasPanel) {
    on(open, "clicked", [open] { giveKeyboardBack(open); });  // from there, the arrow keys lead on
    watch(open, meetingRoomsProvider(), &MeetingRoomsView::selected,
          [open, key = meeting.rowKey()](const std::string& selected) { setChecked(open, selected == key); });
  }
  // The buttons stand beside the part that can be pressed, not inside it, so that using one
  // doesn't also select or open the meeting.
  return row(12, {open.expand().description(when), meetingButtons(meeting, page, isPast)})
      .css("meeting-row")
      .css("past", isPast)
      .label(meeting.title);
}

El highlightCard(const MeetingModel& meeting, Component& page, bool isPast) {
  const El words =
      column(4, {text(isPast ? texts.meetings_immediateLast : texts.meetings_immediateNext, "meeting-highlight-head"),
                 titleOf(meeting, "subtitle")});
  if (!isPast) words.add(flow(8, countdown(meeting)));
  return row(12, {meetingTile(), words.expand(), meetingButtons(meeting, page, isPast, isPast)})
      .css("meeting-highlight")
      .id("highlight");
}

El meetingListItem(const MeetingModel& meeting, Component& page, bool isPast) {
  // A meeting outside the previous list can be over too, and then also gets the text with end and
  // length. The buttons below go by `isPast` alone.
  const std::string when =
      isPast || meeting.isPastForListing() ? pastTime(meeting) : dayAndTime(meeting.listingStart());
  const El title = row(8, {titleOf(meeting, "strong")});
  if (meeting.isRecurring()) title.add(text(texts.meeting_recurringBadge, "meeting-badge").align(kStart, kCenter));
  const El people = row(6, {peopleIn(meeting), text("•", "caption"), roleIn(meeting, "caption meeting-role")});
  const El content = row(12, {meetingTile(), column(3, {title, paragraph(when, "caption"), people}).expand()});
  const El open = opensDetails(content, meeting, page, "meeting-open");
  return row(8, {open.expand().description(when),
                 isPast ? meetingButtons(meeting, page, true, false) : meetingAction(meeting, page)})
      .css("meeting-item")
      .label(meeting.title);
}

El nextMeetingCard(const MeetingModel& meeting, Component& page) {
  const El words = column(3, {titleOf(meeting, "subtitle")}).add(countdown(meeting)).align(kFill, kCenter);
  // The whole card is one pressable, without buttons; the role takes the place at its end.
  const El role = roleIn(meeting, "meeting-badge large").css("hosts", isHostedByUser(meeting)).align(kEnd, kCenter);
  const El content = row(14, {signBox("groups", 24, "meeting-tile"), words.expand(), role});
  return opensDetails(content, meeting, page, "meeting-next").id("open-highlight");
}

}  // namespace app
