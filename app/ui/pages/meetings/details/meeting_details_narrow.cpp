/*
 * Builds the narrow form of the details as one column: a card with the title and times, a card of
 * label and value lines, then the buttons. Once the meeting is over, only copying its link is
 * left. The click handlers hold the page by reference, so it has to outlive the element returned
 * here.
 */
#include "toolkit/widgets/long_text.h"
#include "ui/pages/meetings/details/meeting_details_layouts.h"
#include "ui/widgets/meetings/details/meeting_facts.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/meeting_times.h"

using namespace ui;

namespace app {

El narrowDetails(MeetingDetailsPage& page, const MeetingShown& shown) {
  const MeetingModel& meeting = shown.meeting;
  const Time start = meeting.listingStart();
  const El name = inLines(2, paragraph(meeting.title, "subtitle")).tooltip(meeting.title);
  const El title = column(2, {name, paragraph(dayAndTimes(meeting), "secondary")}).align(kFill, kCenter);
  const El facts = column(0).css("details-card lines");
  const auto add = [&](const char* what, const std::string& value) {
    facts.add(row(12, {text(what, "secondary").expand(), text(value, "strong")}).css("details-line"));
  };
  add(texts.meeting_dateLabel, dayText(start));
  // No end is passed, so the value comes from the start alone.
  add(texts.adminColTime, clockTimes(start, std::nullopt));
  add(texts.meeting_timeZone, gmtOffset(start));
  add(texts.meeting_host, meeting.hostFullName());
  add(texts.room_participants, texts.meetings_invitedCount(shown.invited));

  const El details = column(12, {row(12, {meetingTile(), title.expand()}).css("details-card"), facts});
  if (!shown.isOver) {
    // Only the host of a meeting that is still scheduled starts it; once it runs, the host joins
    // like everybody else.
    const bool starts = shown.isHost && meeting.meetingStatus == MeetingStatus::scheduled;
    details.add(
        starts ? detailsButton("videocam", texts.meeting_startMeeting, "filled", [&page] { return page.start(); })
                     .id("start-meeting")
               : detailsButton("videocam", texts.room_join, "filled", [&page] { page.join(); }).id("join-meeting"));
  }
  // The handler below takes its own copy, since this local is gone by the time of a click.
  const auto link = linkFact(meeting);
  return details.add(detailsButton("link", texts.commonCopyLink, "outlined", [&page, link] {
                       page.copy(link.value, link.copied);
                     }).id("copy-link"));
}

}  // namespace app
