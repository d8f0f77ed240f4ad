/*
 * Lists the past sessions of a meeting, as a table in a wide window and as tiles in a narrow one;
 * a press unfolds a session's recordings, chat, report and whiteboards. pastSessionsProvider()
 * holds the data: a change of its state, of the layout or of showsAll_ leads to refresh(), which
 * picks the sessions to show and passes them to showSessions(). Rows come from sessionRow(), and
 * what is unfolded is kept in opened_ by id, so it outlasts a row. An entry may lack `info`, so
 * its uses are guarded.
 */
#include "ui/widgets/meetings/details/past_sessions_card.h"

#include "core/utils/hand_over.h"
#include "data/repositories/meeting_repository.h"
#include "l10n/dates.h"
#include "providers/chat/chat_history_provider.h"
#include "providers/meetings/meeting_details_provider.h"
#include "ui/widgets/common/table.h"
#include "ui/widgets/meetings/details/recordings.h"
#include "ui/widgets/meetings/details/whiteboards_section.h"
#include "ui/widgets/meetings/meeting_times.h"
#include "ui/widgets/reports/participant_report.h"
#include "ui/widgets/shell/open_page.h"

using namespace ui;

namespace app {

namespace {

constexpr std::size_t kFirst = 5;
constexpr int kGap = 12;  // the longest titles need the room
TableColumns columns() {
  // Both sets add up to 510, so they can be compared: with larger text the first column drops from
  // 184 to 114, while the third grows from 102 to 147. The fixed 24 holds the arrow.
  if (textFactor() > 1)  // the titles of the narrow ones need more
    return {{.share = 114}, {.share = 115}, {.share = 147}, {.share = 134}, {.width = 24}};
  return {{.share = 184}, {.share = 128}, {.share = 102}, {.share = 96}, {.width = 24}};
}

std::string hour(Time time) { return formatDate(time, localPattern("jm")); }

// The start gives the name if there is one. Otherwise it is the title, and without info or title
// the word for recordings.
std::string nameOf(const PastSession& session) {
  if (const auto start = session.start()) return formatDate(*start, localPattern("yMMMEd")) + " " + hour(*start);
  return session.info ? session.info->title.value_or(texts.meeting_recordings) : texts.meeting_recordings;
}

// Session 42 gives the end time and "· 42" once it has ended, and plain "42" if it isn't live but
// has no end.
std::string stateOf(const PastSession& session) {
  if (!session.info) return texts.meeting_recordings;
  if (session.info->isLive()) return texts.meeting_sessionOngoing;
  const auto& end = session.info->endedAt;
  return (end ? texts.meeting_sessionEndedAt(clockTime(*end)) + " · " : "") + std::to_string(session.info->id);
}

El headRow() {
  std::vector<El> titles;
  for (const char* title :
       {texts.meeting_sessionSingle, texts.home_dateAndTime, texts.meeting_duration, texts.meeting_participantsLabel}) {
    titles.push_back(paragraph(title, "sessions-head"));
  }
  // An empty cell over the arrows, so that the head has as many cells as columns() has entries.
  titles.push_back(row(0));
  return tableLine(columns(), titles, kGap);
}

El sessionLine(const PastSession& session, El arrow) {
  const auto start = session.start();
  const std::string length = session.info ? session.info->durationLabel().value_or("—") : "—";
  const El when = start ? whenCell(formatDate(*start, localPattern("yMMMd")),
                                   clockTimes(*start, session.info ? session.info->endedAt : std::nullopt))
                        : text("—");
  const El people = row(4, {icon("person", 16).css("secondary"), text(std::to_string(session.attendees()))});
  const El about = column(2, {paragraph(nameOf(session), "strong"), paragraph(stateOf(session), "caption")});
  return tableLine(columns(),
                   {about.align(kFill, kCenter), when, paragraph(length), people.align(kStart, kCenter), arrow}, kGap);
}

/// For a narrow window.
El sessionTile(const PastSession& session, El arrow) {
  const auto& info = session.info;
  const bool isLive = info && info->isLive();
  std::string facts;
  const auto add = [&](const std::string& fact) { facts += (facts.empty() ? "" : " • ") + fact; };
  if (isLive) add(texts.meeting_sessionOngoing);
  if (!isLive && info && info->endedAt) add(texts.meeting_sessionEndedAt(clockTime(*info->endedAt)));
  if (const auto length = info ? info->durationLabel() : std::nullopt) add(*length);
  if (session.attendees() > 0) add(std::to_string(session.attendees()) + " 👥");
  const El about =
      column(2, {paragraph(nameOf(session), "strong"), paragraph(facts, "caption").visible(!facts.empty())});
  const auto count = [](const char* symbol, std::int64_t number) {
    return row(4, {icon(symbol, 16), text(std::to_string(number))}).css("secondary").visible(number > 0);
  };
  const El sign = icon(isLive ? "circle-fill" : "calendar_today", 20).css(isLive ? "session-live" : "secondary");
  return row(12, {sign, about.align(kFill, kCenter).expand(), count("videocam", std::ssize(session.recordings)),
                  count("chat_bubble", info ? info->messageCount : 0), arrow})
      .css("session-tile");
}

}  // namespace

PastSessionsCard::PastSessionsCard(const std::string& meetingId, bool isHost)
    : meetingId_(meetingId),
      isHost_(isHost),
      past_(pastSessionsProvider(meetingId)),
      title_(text("", "subtitle").expand()),
      viewAll_(button(texts.home_viewAll, "quiet", [this] { showsAll_ = true, refresh(); }).id("all-sessions")),
      table_(column(0)),
      reason_(paragraph("", "secondary").expand()),
      failure_(row(
          8, {reason_, button(texts.commonRetry, "quiet", [this] { return past_->load(); }).id("retry-sessions")})) {
  const El again = iconButton("refresh", texts.commonRefresh, "", [this] { return past_->load(); }, 20);
  const El head = headRow();
  table_.add({head, rows_->root()});
  setRoot(column(12, {row(8, {title_, again.id("refresh-sessions"), viewAll_}), table_, failure_}));
  followLayout(root(), [=, this](bool wide) {
    head.visible(wide);
    table_.css("sessions-table", wide);
    root().css("details-card", !wide);
    // Whether a row is a line or a tile is fixed when it is built, and the sessions are the same
    // in both layouts, so the list is emptied before refresh() fills it.
    showSessions({});  // they are built anew
    refresh();
  });
  watch(root(), past_, [this](const auto&) { refresh(); });
  // When a meeting begins, there is one more session. When it ends, that session is over.
  watch(root(), meetingDetailsNotifierProvider(meetingId), &MeetingDetailsState::isStarted,
        [this](bool) { spawn(past_->load()); });
}

void PastSessionsCard::refresh() {
  const PastSessions& past = past_->state();
  auto sessions = sessionsOf(past);
  // Taken before the list is cut, since the title and the visibility below depend on the full
  // number.
  const std::size_t count = sessions.size();
  title_.text(count < 2 ? texts.meeting_sessionSingle : texts.meeting_pastSessions);
  // With 8 sessions in a wide window, 5 are shown along with the button for all; a narrow one
  // shows all 8.
  const bool isCut = isWideLayout() && !showsAll_ && count > kFirst;
  viewAll_.visible(isCut);
  if (isCut) sessions.resize(kFirst);
  // A lone session in a narrow window starts unfolded. The exchange comes last in the condition,
  // so the flag is set just when that happens, and a session folded by the user isn't opened again
  // by the next refresh. This must precede showSessions(), where new rows read opened_.
  if (!isWideLayout() && count == 1 && !std::exchange(openedOnly_, true)) opened_.insert(sessions[0].id());
  showSessions(sessions);
  reason_.text(past.error);
  failure_.visible(!past.error.empty());
  table_.visible(count > 0);
  // An error keeps the card visible even without sessions, so that the retry button can be
  // reached.
  root().visible(count > 0 || !past.error.empty());
}

void PastSessionsCard::showSessions(const std::vector<PastSession>& sessions) {
  showItems(*rows_, sessions, &PastSession::id, [this](const PastSession& session) { return sessionRow(session); });
}

El PastSessionsCard::sessionRow(const PastSession& session) {
  const El arrow = icon("keyboard_arrow_down", 20).css("secondary"), more = column(0).css("session-details");
  // Copies the session, which the parameter merely refers to, because this runs again at each
  // press. The details are built when the row opens and dropped when it closes.
  const auto show = [=, this, id = session.id()] {
    const bool isOpen = opened_.contains(id);
    arrow.icon(isOpen ? "keyboard_arrow_up" : "keyboard_arrow_down");
    more.clear();
    if (isOpen) more.add(details(session));
    more.visible(isOpen);
  };
  const El line = isWideLayout() ? sessionLine(session, arrow) : sessionTile(session, arrow);
  const El opener = pressable(line, nameOf(session), "session-row", [=, this, id = session.id()] {
    // erase() returns 0 if the id wasn't there, which makes this a toggle.
    if (!opened_.erase(id)) opened_.insert(id);
    LongList::holdRowAround(more);
    show();
  });
  const El whole = column(0, {opener.id("session"), more});
  // Run once now, so a row built anew for an id in opened_ is unfolded from the start.
  show();
  return whole;
}

El PastSessionsCard::details(const PastSession& session) {
  const El parts = column(12);
  parts.add(session.recordings.empty() ? text(texts.meeting_sessionNoRecordings, "caption")
                                       : recordingList(*this, meetingId_, session.recordings));
  const auto id = session.info ? std::optional(session.info->id) : std::nullopt;
  // Without an id there is no message count to go by, so the chat row is shown. `!id` is tested
  // first because it guards session.info.
  if (!id || session.info->messageCount > 0) parts.add(chatRow(session));
  if (isHost_) {
    const std::string title = nameOf(session);
    const El open = button(texts.meeting_showDetails, "quiet",
                           [this, id, title] { showParticipantReportDialog(*this, meetingId_, id, title); });
    parts.add(row(8, {icon("groups", 20).css("secondary"), text(texts.pmi_participantReport).expand(),
                      open.label(texts.meeting_showDetails + (": " + std::string(texts.pmi_participantReport)))
                          .id("participant-report")}));
  }
  if (id) parts.add(make<SessionWhiteboards>(meetingId_, *id));
  return parts;
}

// A missing id is passed on as it is: the export then fetches the chat of the whole meeting, and
// the label shows no count.
El PastSessionsCard::chatRow(const PastSession& session) {
  const auto id = session.info ? std::optional(session.info->id) : std::nullopt;
  const std::string count = id ? " · " + std::to_string(session.info->messageCount) : "", title = nameOf(session);
  const El line = row(8, {icon("chat_bubble", 20).css("secondary"), text(texts.meeting_sessionChat + count).expand()});
  if (isHost_) {
    line.add(
        iconButton("download", texts.common_export, "", [this, id] { return exportChat(id); }, 20).id("export-chat"));
  }
  const El open = button(texts.meeting_showDetails, "quiet", [this, id, title] {
    openMeetingChatHistory(root(), {.meetingId = meetingId_, .sessionId = id}, title);
  });
  return line.add(
      open.label(texts.meeting_showDetails + (": " + std::string(texts.meeting_sessionChat))).id("show-chat"));
}

Task<void> PastSessionsCard::exportChat(std::optional<std::int64_t> sessionId) {
  const auto meetings = meetingRepositoryProvider();
  const auto chat = sessionId ? co_await meetings->exportSessionChat(meetingId_, *sessionId)
                              : co_await meetings->exportMeetingChat(meetingId_);
  // Joins two kinds of failure, an error from the repository and an exception from the file
  // export, into one message.
  bool failed = !chat;
  try {
    if (chat) co_await exportTextFile(transcriptName({meetingId_, sessionId}, ""), *chat);
  } catch (const std::exception&) {
    failed = true;
  }
  if (failed) showAppToast(root(), texts.common_exportFailed);
}

}  // namespace app
