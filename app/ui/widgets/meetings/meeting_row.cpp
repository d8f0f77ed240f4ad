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

bool isHostedByUser(const MeetingModel& meeting) {
  const UserModel* user = authNotifierProvider()->state().user();
  return user && meeting.isHost(user->id);
}

}  // namespace

El meetingTile() { return signBox("groups", 20, "meeting-tile"); }

El signBox(const char* symbol, int size, const char* look) {
  const El sign = icon(symbol, size).align(kCenter, kCenter).expand(true, true);
  return row(0, {sign}).css(look).align(kStart, kCenter).expand(false, false);
}

El meetingRow(const MeetingModel& meeting, Component& page, bool isWide) {
  const bool isPast = meeting.sessionId.has_value();
  const std::string when = isPast ? pastTime(meeting) : dayAndTime(meeting.listingStart());
  const auto people = meeting.sessionParticipants.value_or(meeting.invitedCount);
  const El about =
      flow(8, {
                  paragraph(when, "caption"),
                  text(isHostedByUser(meeting) ? texts.meeting_host : texts.room_participants, "caption meeting-role"),
                  text(texts.meetings_participantsCount(people), "caption"),
              });
  const El title = row(8, {text(meeting.title, "strong").tooltip(meeting.title)});
  if (!isWide && meeting.isRecurring()) title.add(text(texts.meeting_recurringBadge, "meeting-badge"));
  const El content = row(12, {meetingTile(), column(2, {title, about}).expand()});
  const El open = pressable(content, meeting.title, "meeting-open", [&page, isWide, meeting] {
    if (!isWide) return openMeetingDetails(page.root(), meeting.meetingUuid);
    meetingRoomsProvider()->update([&](auto& view) { view.selected = meeting.rowKey(); });
  });
  if (isWide) {
    watch(open, meetingRoomsProvider(), &MeetingRoomsView::selected,
          [open, key = meeting.rowKey()](const std::string& selected) { setChecked(open, selected == key); });
  }
  const El actions = isWide || isPast ? meetingButtons(meeting, page) : meetingAction(meeting, page);
  return row(12, {open.expand().description(when), actions}).css("meeting-row").label(meeting.title);
}

El highlightCard(const MeetingModel& meeting, Component& page, bool isWide) {
  const bool isPast = meeting.sessionId.has_value();
  const El words =
      column(4, {text(isPast ? texts.meetings_immediateLast : texts.meetings_immediateNext, "meeting-highlight-head"),
                 text(meeting.title, "subtitle").tooltip(meeting.title)});
  if (!isPast) {
    const El when = paragraph("", "secondary"), left = text("", "meeting-role");
    words.add(flow(8, {when, left}));
    followMinutes(words, [=](Time now) {
      when.text(comingTime(meeting, now));
      left.text(startsIn(meeting, now)).visible(!startsIn(meeting, now).empty());
    });
  }
  El about = row(12, {meetingTile(), words.expand()});
  if (!isWide) {
    const auto open = [&page, id = meeting.meetingUuid] { openMeetingDetails(page.root(), id); };
    about = pressable(about, meeting.title, "meeting-open", open).id("open-highlight");
  }
  return row(12, {about.expand(), meetingButtons(meeting, page, isPast)})
      .css("meeting-highlight")
      .css("opens", !isWide)
      .id("highlight");
}

}  // namespace app
