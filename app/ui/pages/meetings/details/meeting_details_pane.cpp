/*
 * Builds the details that stand in the place of a list: title, status and buttons on top, then a
 * card of facts beside a card of settings. The meeting's status and whether the user is its host
 * decide which buttons and menu entries there are. Everything is built once from the given
 * snapshot, and clicks are passed on to the page, which is held by reference and must outlive the
 * element.
 */
#include "toolkit/widgets/fitting.h"
#include "toolkit/widgets/flow.h"
#include "ui/pages/meetings/details/meeting_details_layouts.h"
#include "ui/widgets/common/paged_text.h"
#include "ui/widgets/meetings/details/meeting_facts.h"

using namespace ui;

namespace app {

namespace {

constexpr int kSideBySide = 720, kTwoColumns = 460, kSettings = 233;

enum class Choice { share, copy, qr, end, edit, remove };

// An ended meeting yields an empty list, for the host too, and then buttons() leaves out the whole
// menu. Otherwise everybody gets the three ways to share, and the host gets more by status: a
// running meeting can be ended, a scheduled one edited and, unless it is personal, deleted. So the
// host of an ordinary scheduled meeting sees 3 + 2 = 5 entries.
std::vector<MenuItem<Choice>> choices(const MeetingShown& shown) {
  std::vector<MenuItem<Choice>> items;
  const MeetingStatus status = shown.meeting.meetingStatus;
  if (status != MeetingStatus::ended) {
    items = {{Choice::share, texts.meeting_shareLink, "share"},
             {Choice::copy, texts.meeting_copyAction, "content_copy"},
             {Choice::qr, texts.meeting_showQr, "qr_code_2"}};
  }
  if (!shown.isHost) return items;
  if (status == MeetingStatus::started) {
    items.push_back({Choice::end, texts.meeting_endMeeting, "stop", {.destructive = true}});
  }
  if (status == MeetingStatus::scheduled) {
    items.push_back({Choice::edit, texts.meeting_editMeeting, "edit"});
    if (!shown.meeting.isPersonal) {
      items.push_back({Choice::remove, texts.meeting_deleteMeeting, "delete", {.destructive = true}});
    }
  }
  return items;
}

// Sharing, ending and deleting are tasks that go on after the menu has closed, so they are
// spawned; the other choices are plain calls.
void choose(MeetingDetailsPage& page, Choice choice) {
  switch (choice) {
    case Choice::share:
      return spawn(page.share());
    case Choice::copy:
      return page.copyInvitation();
    case Choice::qr:
      return page.showQr();
    case Choice::end:
      return spawn(page.stop());
    case Choice::edit:
      return page.edit();
    case Choice::remove:
      return spawn(page.remove());
  }
}

El buttons(MeetingDetailsPage& page, const MeetingShown& shown) {
  const MeetingStatus status = shown.meeting.meetingStatus;
  const El all = flow(8, {}, kEnd);
  // Captures the local row by reference, which is fine only because it is called before this
  // function returns.
  const auto enter = [&](const char* name, const char* id, Action onClick) {
    const El caption = row(8, {icon("videocam", 20), text(name)}).align(kCenter, kCenter);
    all.add(pressable(caption, name, "button filled pane-button", std::move(onClick)).id(id));
  };
  if (!shown.isOver) {
    // The start handler returns the page's task to the button, while joining is a plain call with
    // nothing to wait for.
    shown.isHost&& status == MeetingStatus::scheduled
        ? enter(texts.meeting_startMeeting, "start-meeting", [&page] { return page.start(); })
        : enter(texts.meeting_joinMeeting, "join-meeting", [&page] { page.join(); });
  }
  if (status == MeetingStatus::scheduled) {
    const auto link = linkFact(shown.meeting);
    all.add(button(texts.commonCopyLink, "outlined pane-button", [&page, link] {
              page.copy(link.value, link.copied);
            }).id("copy-link"));
  }
  if (!choices(shown).empty()) {
    const El caption = row(4, {text(texts.commonMore), icon("more_vert", 18)}).align(kCenter, kCenter);
    const El more = pressable(caption, texts.commonMore, "button outlined pane-button", nullptr).id("more-actions");
    // The menu's entries are worked out from a copy of the snapshot, because the reference given
    // to this function may be gone when the menu opens.
    all.add(anchoredMenuButton(more, [shown] { return choices(shown); }, [&page](Choice one) { choose(page, one); }));
  }
  return all;
}

// One fact with its symbol, name and value. A value that can be copied stays on one line, with the
// whole of it in the tooltip; any other value is a paragraph and may wrap.
El cell(MeetingDetailsPage& page, const MeetingFact& fact, bool canRenew) {
  const std::string shown = shownValue(fact);  // an id or a link can be copied where it is cut
  const El value = fact.copied ? text(shown, "strong").tooltip(shown) : paragraph(shown, "strong");
  const El line = row(12, {icon(fact.symbol, 24).css("details-on"),
                           column(2, {text(fact.name, "caption"), value}).align(kFill, kCenter).expand()});
  if (fact.copied) {
    // The fact is captured by value, as the callers pass temporaries and elements of local lists.
    const El copy = iconButton(
        "content_copy", texts.meeting_copyAction, "", [&page, fact] { page.copy(fact.value, fact.copied); }, 16);
    // The label names the fact as well, or all the copy buttons of the pane would sound alike to a
    // screen reader.
    line.add(copy.label(texts.meeting_copyAction + (": " + std::string(fact.name))).align(kEnd, kCenter));
  }
  if (canRenew) {
    line.add(iconButton(
                 "refresh", texts.meeting_newPin, "", [&page] { return page.renewPin(); }, 16)
                 .id("new-pin")
                 .align(kEnd, kCenter));
  }
  return line.css("pane-cell").expand();
}

El card(const char* title, El body) {
  return column(0, {text(title, "strong pane-title"), body, row(0).css("pane-end")}).css("pane-card");
}

/// Two columns where there is room.
El facts(MeetingDetailsPage& page, const MeetingShown& shown) {
  const MeetingModel& meeting = shown.meeting;
  MeetingFacts all = timeFacts(meeting);
  all.push_back(idFact(meeting));
  all.push_back(hostFact(meeting));
  for (const auto& fact : phoneFacts(meeting, shown.dialInNumbers)) all.push_back(fact);
  if (const auto password = passwordFact(meeting)) all.push_back(*password);
  std::vector<El> cells;
  // The button for a new PIN appears only for the host, and only in the cell whose name is that of
  // the phone PIN.
  for (const auto& fact : all) cells.push_back(cell(page, fact, shown.isHost && fact.name == texts.meeting_phonePin));
  // The link fills the gap when the other facts are odd in number, and otherwise gets a row of its
  // own below. With 7 facts it becomes the eighth cell and there are four pairs; with 6 there are
  // three pairs and then the link across the full width.
  if (cells.size() % 2) cells.push_back(cell(page, linkFact(meeting), false));
  const El grid = column(1);
  for (std::size_t i = 0; i + 1 < cells.size(); i += 2) grid.add(beside(1, kTwoColumns, cells[i], cells[i + 1]));
  // The test is on the facts and not on the cells, whose number is even by now in either case.
  return all.size() % 2 ? grid : grid.add(cell(page, linkFact(meeting), false));
}

El settings(const MeetingShown& shown) {
  const El pairs = column(12).css("pane-cell").expand(true, true);
  for (const auto& fact : settingFacts(shown.meeting, shown.hasWaitingRooms)) {
    pairs.add(column(2, {text(fact.name, "caption"), text(fact.value, "strong")}));
  }
  return pairs;
}

}  // namespace

El paneDetails(MeetingDetailsPage& page, const MeetingShown& shown) {
  const MeetingModel& meeting = shown.meeting;
  const auto status = statusLook(meeting);
  const El title = row(12, {text(meeting.title, "title").tooltip(meeting.title),
                            text(status.name, "details-pill").css(status.look).align(kStart, kCenter)});
  const El details = column(16, {ends(12, title, buttons(page, shown))});
  // A missing description and an empty one are treated alike: neither leaves a gap in the column.
  if (const std::string about = meeting.description.value_or(""); !about.empty()) {
    details.add(pagedText(about, "secondary"));
  }
  return details.add(beside(9, kSideBySide, card(texts.meeting_detailsTitle, facts(page, shown)),
                            card(texts.meeting_settings, settings(shown)), kSettings)
                         .expand(true, false));
}

}  // namespace app
