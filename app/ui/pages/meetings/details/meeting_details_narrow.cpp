#include "providers/meetings/meeting_share.h"
#include "ui/pages/meetings/details/meeting_details_layouts.h"
#include "ui/widgets/meetings/details/meeting_facts.h"
#include "ui/widgets/meetings/meeting_row.h"
#include "ui/widgets/meetings/meeting_times.h"

using namespace ui;

namespace app {

El narrowDetails(MeetingDetailsPage& page, const MeetingShown& shown) {
  const MeetingModel& meeting = shown.meeting;
  const Time start = meeting.listingStart();
  const El title = column(2, {paragraph(meeting.title, "subtitle"), paragraph(dayAndTime(start), "secondary")})
                       .align(kFill, kCenter);
  const El facts = column(12).css("details-card");
  const auto add = [&](const char* name, const std::string& value) {
    facts.add(row(12, {text(name, "secondary"), paragraph(value, "strong").align(kEnd).expand()}));
  };
  add(texts.meeting_dateLabel, dayOrToday(start));
  add(texts.adminColTime, clockTimes(start, meeting.effectiveEnd()));
  add(texts.meeting_timeZone, meeting.hostTimeZone.value_or(gmtOffset(start)));
  add(texts.meeting_host, meeting.hostFullName());
  add(texts.room_participants, texts.meetings_invitedCount(meeting.invitedCount));

  const El details = column(16, {row(12, {meetingTile(), title.expand()}).css("details-card"), facts});
  if (!shown.isOver) {
    const bool starts = shown.isHost && meeting.meetingStatus == MeetingStatus::scheduled;
    details.add(starts
                    ? button(texts.meeting_startMeeting, "filled", [&page] { return page.start(); }).id("start-meeting")
                    : button(texts.commonJoin, "filled", [&page] { page.join(); }).id("join-meeting"));
  }
  const auto link = linkFact(meeting);
  return details.add(
      button(texts.commonCopyLink, "outlined", [&page, link] { page.copy(link.value, link.copied); }).id("copy-link"));
}

}  // namespace app
