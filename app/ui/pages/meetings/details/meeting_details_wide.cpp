/*
 * Builds the details for a dialog or page: title, status banner, possible actions, a card of facts
 * and a card of settings, one below the other. It also supplies the row of share buttons, which
 * the caller places itself, and the button shape that the narrow form uses too. Handlers refer to
 * the page by reference and copy whatever else they need, so the page must outlive the elements
 * while the snapshot need not.
 */
#include "ui/pages/meetings/details/meeting_details_layouts.h"
#include "ui/widgets/common/paged_text.h"
#include "ui/widgets/meetings/details/meeting_facts.h"

using namespace ui;

namespace app {

namespace {

enum class Choice { edit, remove };

// The menu with editing and deleting. It doesn't check who is looking or whether the meeting can
// still be changed; wideDetails() does that before it asks for the menu.
El hostMenu(MeetingDetailsPage& page) {
  const auto items = [] {
    return std::vector<MenuItem<Choice>>{
        {Choice::edit, texts.meeting_editMeeting, "edit"},
        {Choice::remove, texts.meeting_deleteMeeting, "delete", {.destructive = true}},
    };
  };
  // Editing is a plain call, while deleting is a task and has to be spawned.
  return anchoredMenuButton(iconButton("more_vert", texts.commonMore, "", nullptr).id("host-menu"), items,
                            [&page](Choice choice) { choice == Choice::edit ? page.edit() : spawn(page.remove()); });
}

/// What one can do now: at most to enter the meeting, and to end it. Null if there is nothing to say.
El actions(MeetingDetailsPage& page, const MeetingShown& shown) {
  // An expired meeting gets a line that says so. For one that is over in another way the result is
  // null, and wideDetails() then adds nothing.
  if (shown.isOver) {
    if (!shown.meeting.isExpired()) return nullptr;
    return text(texts.meeting_statusExpired, "secondary details-expired").align(kCenter);
  }
  const El buttons = column(8);
  const bool isRunning = shown.meeting.meetingStatus == MeetingStatus::started;
  // The host of a meeting that isn't running can only start it. This return keeps the rest for
  // running meetings and for participants, so the button that ends a meeting can't appear before
  // it has begun.
  if (shown.isHost && !isRunning) {
    return buttons.add(detailsButton("play_arrow", texts.meeting_startMeeting, "filled", [&page] {
                         return page.start();
                       }).id("start-meeting"));
  }
  buttons.add(
      detailsButton("videocam", texts.meeting_joinMeeting, "filled", [&page] { page.join(); }).id("join-meeting"));
  if (shown.isHost) {
    buttons.add(detailsButton("stop", texts.meeting_endMeeting, "filled danger", [&page] {
                  return page.stop();
                }).id("end-meeting"));
  }
  return buttons;
}

// A row for one fact, with a copy button if the fact brings a text to show after copying. The
// handler copies the fact, because many callers pass a temporary.
El factRow(MeetingDetailsPage& page, const MeetingFact& fact) {
  const El value = paragraph(shownValue(fact), "strong");
  const El line = row(12, {icon(fact.symbol, 20).css("details-symbol").align(kCenter, kCenter),
                           column(2, {text(fact.name, "caption"), value.align(kStart)}).expand()});
  if (fact.copied) {
    const El copy = iconButton(
        "content_copy", texts.meeting_copyAction, "", [&page, fact] { page.copy(fact.value, fact.copied); }, 18);
    line.add(copy.label(texts.meeting_copyAction + (": " + std::string(fact.name))).align(kEnd, kCenter));
  }
  return line;
}

El settingRow(const MeetingFact& fact) {
  return row(12, {icon(fact.symbol, 20).css("details-symbol"), text(fact.name).expand(),
                  text(fact.value, fact.isOn ? "details-on" : "secondary").align(kEnd)});
}

}  // namespace

// The name is both the visible caption and the name given to the pressable element. The look, such
// as "filled danger", is joined by the classes that every button of the details shares.
El detailsButton(const char* symbol, const char* name, const char* look, Action onClick) {
  const El caption = row(8, {icon(symbol, 20), text(name)}).align(kCenter, kCenter);
  return pressable(caption, name, look, std::move(onClick)).css("button details-button");
}

El wideDetails(MeetingDetailsPage& page, const MeetingShown& shown) {
  const MeetingModel& meeting = shown.meeting;
  const bool isPlanned = meeting.meetingStatus == MeetingStatus::scheduled;
  const El title = row(8, {paragraph(meeting.title, "headline").expand()});
  // Without all three conditions the title stands alone: for participants, for a meeting that has
  // begun or ended, and for a personal one.
  if (shown.isHost && isPlanned && !meeting.isPersonal) title.add(hostMenu(page).align(kEnd, kStart));
  const El details = column(16, {title});
  if (const std::string about = meeting.description.value_or(""); !about.empty()) {
    details.add(pagedText(about, "secondary"));
  }
  const auto status = statusLook(meeting);
  details.add(row(8, {icon(status.symbol, 20), text(status.name, "strong")}).css("details-banner").css(status.look));
  // Tests the element itself, as actions() may return null.
  if (const El possible = actions(page, shown)) details.add(possible);

  const El facts = column(14).css("details-card");
  for (const auto& fact : timeFacts(meeting)) facts.add(factRow(page, fact));
  facts.add({factRow(page, hostFact(meeting)), factRow(page, idFact(meeting))});
  // Only a meeting that belongs to a series has this id; the row explains the shared room and has
  // nothing to copy.
  if (meeting.seriesPublicId) {
    facts.add(factRow(page, {"sync", texts.meeting_recurrenceRoom, texts.meeting_recurrenceRoomHint}));
  }
  if (const auto password = passwordFact(meeting)) facts.add(factRow(page, *password));
  // Adding returns the card itself, so the link becomes its last row and the finished card goes
  // into the column in one step.
  details.add(facts.add(factRow(page, linkFact(meeting))));

  const El settings = column(14, {text(texts.meeting_settings, "strong")}).css("details-card");
  for (const auto& fact : settingFacts(meeting, shown.hasWaitingRooms)) settings.add(settingRow(fact));
  return details.add(settings);
}

El shareButtons(MeetingDetailsPage& page, const MeetingShown& shown) {
  const El buttons = row(12);
  // An ended meeting gives an empty row and not null, so the caller can place the result without a
  // check.
  if (shown.meeting.meetingStatus == MeetingStatus::ended) return buttons;
  // Gives the three buttons the same width, however long their captions are in the user's
  // language.
  gtk_box_set_homogeneous(buttons.as<GtkBox>(), TRUE);
  return buttons.add({
      detailsButton("share", texts.meeting_shareLink, "outlined", [&page] { return page.share(); }).id("share"),
      detailsButton("content_copy", texts.meeting_copyAction, "outlined", [&page] { page.copyInvitation(); })
          .id("copy"),
      detailsButton("qr_code_2", texts.meeting_showQr, "outlined", [&page] { page.showQr(); }).id("show-qr"),
  });
}

}  // namespace app
