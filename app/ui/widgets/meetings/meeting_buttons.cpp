/*
 * Builds the buttons beside a meeting and carries out what they ask for. One function gives the
 * full row, the other a single button or a status text. Both compare the signed-in user with the
 * meeting while building, so a change of either shows only in buttons built anew. The actions keep
 * copies of the meeting or its id, but just a reference to the page, which has to outlive them.
 */
#include "ui/widgets/meetings/meeting_buttons.h"

#include "l10n/texts.h"
#include "providers/auth/auth_provider.h"
#include "providers/chat/chat_history_provider.h"
#include "providers/meetings/meeting_rights.h"
#include "providers/meetings/meeting_share.h"
#include "ui/widgets/common/anchored_menu.h"
#include "ui/widgets/common/app_toast.h"
#include "ui/widgets/common/clipboard.h"
#include "ui/widgets/home/home_actions.h"
#include "ui/widgets/meetings/details/meeting_facts.h"
#include "ui/widgets/meetings/details/recordings.h"
#include "ui/widgets/meetings/meeting_questions.h"
#include "ui/widgets/meetings/personal_room/personal_room_form.h"
#include "ui/widgets/meetings/share_meeting_dialog.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

enum class Choice { qr, edit, remove };

// What the menu offers now, possibly nothing. Everybody may see the code of a meeting that is not
// retired; changing and deleting need the host as well as the meeting's consent.
std::vector<MenuItem<Choice>> choices(const MeetingModel& meeting, bool isHost) {
  std::vector<MenuItem<Choice>> items;
  if (!isRetired(meeting)) items.push_back({Choice::qr, texts.meeting_showQr, "qr_code_2"});
  if (isHost && canEdit(meeting)) items.push_back({Choice::edit, texts.meeting_editMeeting, "edit"});
  if (isHost && canDelete(meeting)) {
    items.push_back({Choice::remove, texts.meeting_deleteMeeting, "delete", {.destructive = true}});
  }
  return items;
}

Task<void> choose(Component& page, MeetingModel meeting, Choice choice) {
  if (choice == Choice::remove) co_return co_await HomeActions::deleteMeeting(page, meeting.meetingUuid);
  if (choice == Choice::qr) co_return showShareMeetingDialog(page.root(), meeting.meetingUuid, meeting);
  // Only editing is left by now, and a personal room has settings of its own in place of the
  // common form.
  if (meeting.isPersonal) co_return co_await openPersonalRoomSettings(page, meeting.meetingUuid);
  openEditMeeting(page.root(), meeting);
}

// The question comes first, and without a yes nothing is started.
Task<void> startInTime(Component& page, MeetingModel meeting) {
  const bool yes = co_await confirmEarlyStartIfNeeded(page, meeting);
  if (yes) co_await HomeActions::startScheduledMeeting(page, meeting.meetingUuid);
}

}  // namespace

El meetingButton(const MeetingModel& meeting, const char* symbol, const char* name, const char* look, Action onClick,
                 int size) {
  // The inner brackets make a std::string first, as two plain literals cannot be added. "Copy" for
  // "Weekly" reads "Copy: Weekly".
  return iconButton(symbol, name, look, std::move(onClick), size)
      .css("meeting-do")
      .label(name + (": " + meeting.title));
}

El meetingButtons(const MeetingModel& meeting, Component& page, bool isPast, bool withMore) {
  // Null if nobody is signed in; such a user is no host and is offered to join.
  const UserModel* user = authNotifierProvider()->state().user();
  const bool isHost = user && meeting.isHost(user->id);
  const auto button = [&](const char* symbol, const char* name, const char* look, Action onClick) {
    return meetingButton(meeting, symbol, name, look, std::move(onClick));
  };
  const El buttons = row(8);
  // Among the previous meetings a host may start again only what `canStart` allows, and others get
  // neither button. Elsewhere the host always starts and the others join.
  if (isHost && (!isPast || meeting.canStart)) {
    buttons.add(button("videocam-fill", texts.room_startMeeting, "start", [&page, id = meeting.meetingUuid] {
                  return HomeActions::startScheduledMeeting(page, id);
                }).id("start-meeting"));
  } else if (!isPast) {
    buttons.add(
        button("add", texts.commonJoin, "join", [id = meeting.meetingUuid] { openPreMeeting(id); }).id("join-meeting"));
  }
  if (!isPast) {
    buttons.add(button("link", texts.commonCopyLink, "plain", [&page, meeting] {
                  copyToClipboard(joinLink(meeting));
                  showAppToast(page.root(), texts.meeting_joinLinkCopied);
                }).id("copy-link"));
  }
  // The session id limits the search to the session this row stands for, as a meeting may have
  // been held several times.
  if (isPast && meeting.hasRecording) {
    buttons.add(button("download", texts.room_recording, "plain", [&page, meeting] {
                  return saveFirstRecording(page, meeting.meetingUuid, meeting.sessionId);
                }).id("recording"));
  }
  // If it is not known whether there was a chat, the button is left out.
  if (isPast && meeting.sessionHasChat.value_or(false)) {
    buttons.add(button("chat", texts.meetings_transcript, "plain", [&page, meeting] {
                  openMeetingChatHistory(page.root(), {meeting.meetingUuid, meeting.sessionId}, meeting.title);
                }).id("transcript"));
  }
  // Asked here just to leave out a button whose menu would be empty. The menu gets its items from
  // a call of its own.
  if (withMore && !choices(meeting, isHost).empty()) {
    buttons.add(anchoredMenuButton(
        button("more_horiz", texts.commonMore, "plain", nullptr).id("more"),
        [meeting, isHost] { return choices(meeting, isHost); },
        [&page, meeting](Choice choice) { return choose(page, meeting, choice); }));
  }
  return buttons.align(kEnd, kCenter);
}

El meetingAction(const MeetingModel& meeting, Component& page) {
  // Goes by the meeting itself, whereas meetingButtons is told by its caller what counts as past.
  if (meeting.isPast()) return text(statusLook(meeting).name, "secondary").align(kEnd, kCenter);
  const UserModel* user = authNotifierProvider()->state().user();
  const bool isHost = user && meeting.isHost(user->id);
  const char *symbol = isHost ? "videocam-fill" : "add", *look = isHost ? "start large" : "join large";
  // A host whose meeting is already running joins it like anybody else, with no question about the
  // time, but keeps the host's symbol and look. Before that the same button is named "Start" and
  // goes through startInTime.
  const El button =
      isHost && meeting.meetingStatus != MeetingStatus::started
          ? meetingButton(
                meeting, symbol, texts.commonStart, look, [&page, meeting] { return startInTime(page, meeting); }, 20)
                .id("start-meeting")
          : meetingButton(
                meeting, symbol, texts.commonJoin, look, [id = meeting.meetingUuid] { openPreMeeting(id); }, 20)
                .id("join-meeting");
  return button.align(kEnd, kCenter);
}

}  // namespace app
