/*
 * Lists the meetings that come next, as a table or as cards, and shows the loading, failed and
 * empty states in the same place. All these parts are built once in the constructor; refresh()
 * then only fills the rows and switches what is visible. It runs when the list of meetings changes
 * and also by the minute, because which meetings come next depends on the clock. Rows and cards
 * ask on behalf of the page that was passed in, so it has to outlive them.
 */
#include "ui/widgets/home/upcoming_meetings_table.h"

#include "core/utils/text.h"
#include "l10n/dates.h"
#include "providers/app_router.h"
#include "providers/auth/auth_provider.h"
#include "providers/meetings/meeting_order.h"
#include "providers/meetings/meeting_rooms_provider.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/follow_minutes.h"
#include "ui/widgets/common/table.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/meetings/meeting_buttons.h"
#include "ui/widgets/meetings/meeting_times.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

// Four columns, the last of fixed width for the buttons. head() and MeetingRow have to supply four
// cells each, in the same order, or titles and contents won't line up.
const TableColumns kColumns = {{}, {}, {}, {.width = 140}};

El head() {
  std::vector<El> titles;
  for (const char* title :
       {texts.home_meetingRoomName, texts.home_dateAndTime, texts.room_meetingId, texts.home_action}) {
    titles.push_back(paragraph(upperCase(title), "table-head"));
  }
  return tableLine(kColumns, titles);
}

// One line of the table. It keeps copies of both ids, since its handlers run long after the model
// it was built from may be gone: id_ is for the server, shownId_ is what people see and copy.
class MeetingRow : public Component {
 public:
  MeetingRow(const MeetingModel& meeting, Component& page)
      : id_(meeting.meetingUuid), shownId_(meeting.publicJoinId()) {
    const UserModel* user = authNotifierProvider()->state().user();
    const Time start = meeting.listingStart();
    const El when =
        whenCell(formatDate(start, localPattern("yMMMd", "d MMM, y")), clockTimes(start, meeting.effectiveEnd()));

    const El copy = iconButton("content_copy-fill", texts.home_copyId, "home-copy", [this] { copyId(); }, 14);
    // The label names the meeting too, because the same button stands in each line.
    const El id = row(4, {text(shownId_, "secondary"), copy.label(texts.home_copyId + (": " + meeting.title))});

    const auto button = [&](const char* symbol, const char* name, const char* look, Action onClick) {
      return meetingButton(meeting, symbol, name, look, std::move(onClick));
    };
    const El buttons = row(8);
    // Decided when the row is built. The host may start, edit and delete; anybody else, and a user
    // who isn't signed in, can only join.
    if (user && meeting.isHost(user->id)) {
      buttons.add(
          {button("videocam-fill", texts.room_startMeeting, "start",
                  [&page, id = id_] { return HomeActions::startScheduledMeeting(page, id); })
               .id("start-meeting"),
           button("edit-fill", texts.commonEdit, "edit", [&page, meeting] { openEditMeeting(page.root(), meeting); })
               .id("edit-meeting"),
           button("delete-fill", texts.commonDelete, "delete", [&page, id = id_] {
             return HomeActions::deleteMeeting(page, id);
           }).id("delete-meeting")});
    } else {
      buttons.add(button("add", texts.commonJoin, "join", [this] { openPreMeeting(id_); }).id("join-meeting"));
    }
    const El title = text(meeting.title, "strong").tooltip(meeting.title);
    setRoot(tableLine(kColumns, {title, when, id.align(kStart, kCenter), buttons}));
    root().role(ATK_ROLE_LIST_ITEM).label(meeting.title);
  }

 private:
  void copyId() {
    copyToClipboard(shownId_);
    showAppToast(root(), texts.meetingIdCopied);
  }
  const std::string id_, shownId_;
};

El meetingCard(const MeetingModel& meeting, Component& page) {
  // Used twice: as a line of the card and as the description of the part that opens it, where the
  // name alone wouldn't tell two meetings with the same title apart.
  const std::string when = dayAndTime(meeting.listingStart(), " • ");
  // The digits are grouped and kept from left to right, so they read correctly within a text that
  // runs the other way.
  const std::string id = texts.room_meetingId + (": " + leftToRight(groupedNumber(meeting.publicJoinId())));
  const El about = column(
      4, {text(meeting.title, "strong").tooltip(meeting.title), paragraph(when, "caption"), text(id, "caption")});
  // Only the text opens the details. The action button stands beside it and not inside, so a press
  // on one doesn't count for the other.
  const El open = pressable(about, meeting.title, "home-card-open",
                            [&page, id = meeting.meetingUuid] { openMeetingDetails(page.root(), id); });
  return row(12, {open.expand().description(when), meetingAction(meeting, page)})
      .css("card home-card")
      .role(ATK_ROLE_LIST_ITEM)
      .label(meeting.title);
}

/// What stands in the place of the rows.
El notice(const char* symbol, El title, El button = nullptr) {
  // `title` is a widget and not a string, so the constructor can keep hold of failure_ and change
  // its words later. What goes below needn't be a button: the empty state passes a second line of
  // text.
  const El content = column(16, {icon(symbol, 24).css("home-badge").align(kCenter), title});
  if (button) content.add(button.align(kCenter));
  return column(0, {content.align(kCenter, kCenter).expand(true, true)}).css("home-notice");
}

}  // namespace

// failure_ has to be declared before failed_ in the class, because failed_ is built around it and
// members are initialised in the order of their declaration, not of this list.
UpcomingMeetingsTable::UpcomingMeetingsTable(Component& page, Form form)
    : page_(page),
      form_(form),
      head_(head()),
      rows_(column(form == Form::cards ? 6 : 0)),
      loading_(column(0, {spinner(24).expand(true, true)}).css("home-notice late")),
      failure_(paragraph("").centered()),
      failed_(notice("wifi_off", failure_,
                     button(texts.commonRetry, "quiet", [] { meetingListNotifierProvider()->refresh(); }).id("retry"))),
      empty_(notice("calendar_today", text(texts.dash_noUpcoming, "strong").id("no-meetings").centered(),
                    text(texts.dash_noUpcomingSub, "secondary"))) {
  const bool hasCards = form == Form::cards;
  const char* allName = hasCards ? texts.home_seeAll : texts.home_viewAll;
  // Chooses the tab before going to the page, so that it opens on the upcoming meetings.
  const El all = pressable(row(2, {text(allName), icon("chevron_right", 18)}), allName, "link", [] {
    meetingRoomsProvider()->openTab(MeetingRoomsTab::upcoming);
    appRouterProvider()->go("/meetings");
  });
  const El name = hasCards ? text(upperCase(texts.home_upcomingMeeting), "strong secondary")
                           : text(texts.home_upcomingMeeting, "subtitle");
  const El title = row(12, {name.expand(), all.id("view-all")});
  setRoot(column(0, {title.css("home-title"), head_, rows_.role(ATK_ROLE_LIST).label(texts.home_upcomingMeeting),
                     loading_, failed_, empty_})
              .css(hasCards ? "home-cards" : "card home-meetings"));
  watch(root(), meetings_, [this](const auto&) { refresh(); });
  followMinutes(root(), [this](Time) { refresh(); });  // which meetings come next
}

void UpcomingMeetingsTable::refresh() {
  const MeetingListState& list = meetings_->state();
  // A list that hasn't been loaded gives no rows, just like an empty one. The conditions below
  // look at list.meetings itself to tell them apart.
  const auto upcoming = homeUpcomingMeetings(list.meetings.value_or(std::vector<MeetingModel>()));
  // Rows are told apart by the meeting's uuid. The form is fixed for the life of the widget, so
  // cards and table lines don't mix.
  rowsAsRead_.showIn(rows_, upcoming, &MeetingModel::meetingUuid, [this](const MeetingModel& meeting) {
    return form_ == Form::cards ? meetingCard(meeting, page_) : make<MeetingRow>(meeting, page_);
  });
  failure_.text(list.error);
  head_.visible(!upcoming.empty() && form_ == Form::table);
  rows_.visible(!upcoming.empty());
  // The spinner is for the time before the first result only: a reload leaves the known meetings
  // in place. With 3 meetings loaded and then an error, rows and failure are both visible; with
  // none loaded and an error, only the failure is. The empty state needs a list that was really
  // loaded.
  loading_.visible(!list.meetings && list.error.empty());
  failed_.visible(!list.error.empty());
  empty_.visible(list.meetings && upcoming.empty());
}

}  // namespace app
