/*
 * Lists the whiteboards kept of a meeting and fetches one to look at or to save. The card for the
 * meeting and the part for a session both watch a notifier made for the meeting's id, refresh it
 * when they come into sight, and pass their share of the boards to a list. In a row, looking and
 * saving both go through download, which reports its own failure and answers with an empty string,
 * on which the callers just stop. The bytes fetched for a look are kept for the save button above
 * the picture, so that needs no second request.
 */
#include "ui/widgets/meetings/details/whiteboards_section.h"

#include "core/utils/hand_over.h"
#include "l10n/dates.h"
#include "toolkit/name.h"
#include "ui/widgets/room/chat/zoomed_picture.h"

using namespace ui;

namespace app {
namespace {

constexpr int kPictureWidth = 1600;

// An empty `session` does not mean all boards: two optionals are equal if both are empty or hold
// the same value, so it picks just the boards without a session.
std::vector<WhiteboardSummary> of(std::optional<std::int64_t> session, const MeetingWhiteboards& all) {
  std::vector<WhiteboardSummary> boards;
  std::ranges::copy_if(all.boards, std::back_inserter(boards),
                       [&](const WhiteboardSummary& board) { return board.sessionId == session; });
  return boards;
}

/// Reads the boards whenever somebody looks, so that they show what was drawn meanwhile.
void readWhenSeen(El widget, std::shared_ptr<MeetingWhiteboardsNotifier> boards) {
  // GTK sends "map" each time the widget comes into sight and not only the first time. The handler
  // shares ownership of the notifier.
  on(widget, "map", [boards] { return boards->refresh(); });
}

// Fills the whole window with the picture and lays the two buttons over its upper corner. Saving
// leaves the picture open; only the other button calls `close`.
void showPicture(GtkWidget* context, const Picture& picture, Action save) {
  const auto build = [&](Close<bool> close) {
    auto* view = new ZoomedPicture([](int) {}, {.least = .5, .most = 6});
    view->show(picture);
    const El download = iconButton("download", texts.meeting_whiteboardDownloadImage, "gallery-button", save);
    const El leave = iconButton("close", texts.commonClose, "gallery-button", [close] { close(true); });
    view->root().css("gallery dark").role(ATK_ROLE_DIALOG).label(texts.room_whiteboard).id("stored-whiteboard");
    const El frame = make<Custom>();
    return frame.add({view->root(), row(0, {download, leave.id("close-picture")}).css("dark").align(kEnd, kStart)});
  };
  const auto whole = [](Size window, El) { return Rect{0, 0, window.width, window.height}; };
  // The answer says no more than that the picture was closed, so it is dropped.
  std::ignore = ask<bool>(context, build, {.place = whole, .barrier = "black"});
}

}  // namespace

// A board without a usable title is named by its id: 12 gives "whiteboard-12.png" as an image and
// "whiteboard-12.json" as data.
std::string whiteboardFileName(const WhiteboardSummary& board, bool asImage) {
  const std::string name = safeFileName(board.title.value_or(""));
  return (name.empty() ? "whiteboard-" + std::to_string(board.id) : name) + (asImage ? ".png" : ".json");
}

WhiteboardList::WhiteboardList(std::string meetingId) : meetingId_(std::move(meetingId)) {
  setRoot(column(4).role(ATK_ROLE_LIST).label(texts.meeting_whiteboards));
}

void WhiteboardList::show(const std::vector<WhiteboardSummary>& boards) {
  showItems(root(), boards, &WhiteboardSummary::id, [this](const WhiteboardSummary& board) { return boardRow(board); });
}

El WhiteboardList::boardRow(const WhiteboardSummary& board) {
  const std::string title = plainName(board.title.value_or(""));
  std::string about = texts.meeting_whiteboardMarks(int(board.opCount));
  // The time of creation goes before the number of marks; without it the number stands alone.
  if (board.createdAt) {
    const Time created = *board.createdAt;
    about = formatDate(created, localPattern("yMMMd")) + " " + formatDate(created, localPattern("jm")) + " • " + about;
  }
  const std::string name = title.empty() ? texts.room_whiteboard : title;
  const El words = column(2, {text(name), text(about, "caption")});
  // Put into the line while still empty, because the actions added below need this row to hide it
  // during a download.
  const El buttons = row(0);
  const El line = row(12, {icon("draw", 20), words.align(kFill, kCenter).expand(), buttons}).css("stored-board");
  const auto add = [&](const char* symbol, const char* deed, const char* id, Action act) {
    buttons.add(iconButton(symbol, deed, "", std::move(act), 20).label(deed + (": " + name)).id(id));
  };
  // Looking needs the image as well, so both buttons depend on it, while the data is offered for
  // every board.
  if (board.hasImage) {
    add("visibility", texts.meeting_whiteboardView, "view-board", [=, this] { return view(board, buttons); });
    add("image", texts.meeting_whiteboardDownloadImage, "save-board-image",
        [=, this] { return save(board, true, buttons); });
  }
  add("data_object", texts.meeting_whiteboardDownloadData, "save-board-data",
      [=, this] { return save(board, false, buttons); });
  return line.role(ATK_ROLE_LIST_ITEM);
}

/// Empty if it has failed, and the user knows. Meanwhile a ring stands in place of the buttons.
Task<std::string> WhiteboardList::download(std::int64_t id, const char* format, El buttons) {
  const El wait = spinner(20).align(kCenter, kCenter);
  // The ring goes into the parent of the buttons, which is the line that boardRow made.
  const El line = gtk_widget_get_parent(buttons);
  buttons.visible(false);
  line.add(wait);
  const WidgetMark ring(wait), hidden(buttons);  // the row may be built anew meanwhile
  auto bytes = co_await whiteboardRemoteDatasourceProvider()->downloadBoard(meetingId_, id, format);
  // Ring and buttons are asked for separately, as either may have gone during the wait. This comes
  // before the result is looked at, so the buttons return after a failure too.
  if (GtkWidget* still = ring.get()) gtk_widget_destroy(still);
  if (GtkWidget* still = hidden.get()) El(still).visible(true);
  // An empty answer counts as a failure, since callers take the empty string for one.
  if (bytes && !bytes->empty()) co_return std::move(*bytes);
  showAppToast(root(), texts.meeting_whiteboardDownloadFailed);
  co_return "";
}

// The board is taken by value, because the list it came from may be replaced while the download
// runs.
Task<void> WhiteboardList::save(WhiteboardSummary board, bool asImage, El buttons) {
  const std::string bytes = co_await download(board.id, asImage ? "png" : "json", buttons);
  if (!bytes.empty()) co_await keep(whiteboardFileName(board, asImage), bytes);
}

/// Saves it where the user wants it to be.
Task<void> WhiteboardList::keep(std::string fileName, std::string bytes) {
  // Only errors of this kind become a toast; others pass on to whoever awaits the task.
  try {
    co_await exportTextFile(std::move(fileName), std::move(bytes));
  } catch (const std::runtime_error&) {
    showAppToast(root(), texts.meeting_whiteboardDownloadFailed);
  }
}

Task<void> WhiteboardList::view(WhiteboardSummary board, El buttons) {
  const std::string bytes = co_await download(board.id, "png", buttons);
  if (bytes.empty()) co_return;
  const Picture picture = co_await decodePicture({bytes.begin(), bytes.end()}, kPictureWidth);
  // The download went well here and has shown no toast, so bytes that are no picture need one of
  // their own.
  if (!picture) co_return showAppToast(root(), texts.meeting_whiteboardDownloadFailed);
  showPicture(root(), picture, [=, this] { return keep(whiteboardFileName(board, true), bytes); });
}

WhiteboardsSection::WhiteboardsSection(std::string meetingId) : boards_(meetingWhiteboardsProvider(meetingId)) {
  auto* list = new WhiteboardList(meetingId);
  const El again = iconButton("refresh", texts.commonRefresh, "", [this] { return boards_->refresh(); }, 20);
  const El heading = row(8, {text(texts.meeting_whiteboards, "subtitle").expand(), again.id("refresh-boards")});
  const El retry = button(texts.commonRetry, "quiet", [this] { return boards_->refresh(); });
  const El failure = row(8, {icon("error", 20).css("load-error"), text(texts.meeting_whiteboardsLoadFailed).expand(),
                             retry.id("retry-boards")});
  const El card = column(12, {heading, list->root(), failure}).css("details-card").id("whiteboards");
  // The card sits in an outer column that stays visible, so "map" still reaches the root and the
  // boards are read again even while the card is hidden.
  setRoot(column(0, {card}));
  readWhenSeen(root(), boards_);
  watch(root(), boards_, [=](const MeetingWhiteboards& all) {
    const auto boards = of(std::nullopt, all);
    list->show(boards);
    // After a failure the card shows without any boards, or the retry button could not be reached.
    // If three boards were read and all belong to sessions, `boards` is empty and the card hides.
    card.visible(all.hasFailed || !boards.empty());
    heading.visible(!all.hasFailed);
    list->root().visible(!all.hasFailed);
    failure.visible(all.hasFailed);
  });
}

SessionWhiteboards::SessionWhiteboards(std::string meetingId, std::int64_t sessionId)
    : boards_(meetingWhiteboardsProvider(meetingId)) {
  auto* list = new WhiteboardList(meetingId);
  setRoot(column(0, {list->root()}));
  readWhenSeen(root(), boards_);
  // No heading, failure or retry here: whatever the state holds for this session is listed, and
  // with no boards the list is empty.
  watch(root(), boards_, [=](const MeetingWhiteboards& all) { list->show(of(sessionId, all)); });
}

}  // namespace app
