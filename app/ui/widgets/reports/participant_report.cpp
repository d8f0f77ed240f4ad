/*
 * Shows who took part in a meeting, as a table that can be limited to unique users and saved to a
 * file. load() fetches the rows for wanted_, and show() decides from the rows, the progress and
 * the error what is visible. save() exports by the same wanted_, so the file follows the checkbox.
 * saveTable() takes its component and table as arguments and isn't tied to this dialog.
 */
#include "ui/widgets/reports/participant_report.h"

#include <algorithm>

#include "core/utils/hand_over.h"
#include "providers/reports/report_provider.h"
#include "services/api_error_text.h"
#include "toolkit/async/latest.h"
#include "toolkit/widgets/flow.h"
#include "ui/widgets/common/common.h"
#include "ui/widgets/common/table.h"

using namespace ui;

namespace app {

namespace {

constexpr int kWidth = 1160, kEdge = 24;
// The head and the lines both get their columns from here, which keeps them aligned. Widths,
// titles and the cells in lineFor() must stay in the same order, nine of each.
WideTable table() {
  return {.columns = {{.width = 40}, {170}, {196}, {130}, {130}, {124}, {66}, {114}, {76}},
          .titles = {texts.report_colSl, texts.report_colName, texts.report_colEmail, texts.report_colJoinTime,
                     texts.report_colLeaveTime, texts.report_colTotalDurationMinutes, texts.report_colGuest,
                     texts.report_colInWaitingRoom, texts.report_colSessions},
          .from = 1040};
}

El lineFor(const ParticipantReportRow& person) {
  const auto yes = [](bool is) { return text(is ? texts.report_yes : texts.report_no); };
  // The dash stands for a missing value only; an empty string stays empty.
  const std::string name = person.name.value_or("—"), email = person.email.value_or("—");
  return table()
      .line({text(std::to_string(person.serial)), text(name, "strong").tooltip(name), text(email).tooltip(email),
             timeCell(person.joinTime), timeCell(person.leaveTime), text(std::to_string(person.durationMinutes)),
             yes(person.guest), yes(person.inWaitingRoom), text(std::to_string(person.sessions))})
      .role(ATK_ROLE_LIST_ITEM)
      .label(name);
}

class ParticipantReport : public Component {
 public:
  ParticipantReport(ReportRemoteDatasource::Participants wanted, const std::string& title, std::function<void()> close)
      : wanted_(std::move(wanted)) {
    const El cross = iconButton("close", texts.commonClose, "", close, 20).id("close-report");
    const El words = column(2, {text(texts.report_participantsTitle, "title"), text(title, "secondary")});
    const El bar = row(8, {words.expand(), cross.align(kEnd, kCenter)});
    const El unique = make<AppCheckbox>(texts.report_uniqueUsers, wanted_.unique, [this](bool on) {
      // Changed before load() starts, because that reads wanted_. An earlier load may still be
      // under way; load() sorts that out.
      wanted_.unique = on;
      spawn(load());
    });
    const El save = button(texts.report_download, "outlined pane-button", [this] { return this->save(); });
    const El choices = flow(16, {unique.id("unique-users"), save.id("download-report")});
    const El retry = button(texts.commonRetry, "quiet", [this] { return load(); });
    failure_ = column(8, {reason_, retry.id("retry-report").align(kCenter)}).css("meeting-rooms-notice");
    table_ = column(0, {table().head(), rows_});
    const El area = scroll(column(0, {table_, loading_.align(kCenter), nobody_.align(kCenter), failure_}));
    setRoot(column(16, {bar, choices, area.expand(true, true)}).css("modal modal-content"));
    root().role(ATK_ROLE_DIALOG).label(texts.report_participantsTitle);
    // load() calls show() before its first wait, and show() needs table_ and failure_, so both
    // must be set by now.
    spawn(load());
  }

 private:
  Task<void> load() {
    // If the box is ticked and cleared quickly, the first answer may come last. It is then
    // dropped, or it would fill the table with rows that no longer match the box.
    const auto isLatest = loads_.next();
    show(true, "");
    const auto people = co_await reports_->getParticipantReport(wanted_);
    if (!isLatest()) co_return;
    // Only a success replaces the rows. After a failure the earlier ones stay, with the reason
    // below them.
    if (people) showItems(rows_, people_ = *people, &ParticipantReportRow::serial, lineFor);
    show(false, people ? "" : apiErrorText(people.error()));
  }
  // Without rows, the spinner shows while loading, the failure after an error, and the notice that
  // nobody came after an empty answer. With rows the table stays visible, even during a reload,
  // and an error is added below it.
  void show(bool loading, const std::string& error) {
    table_.visible(!people_.empty());
    loading_.visible(loading && people_.empty());
    nobody_.visible(!loading && error.empty() && people_.empty());
    reason_.text(error);
    failure_.visible(!error.empty());
  }
  Task<void> save() {
    // A failed export isn't checked here: the Result goes on to saveTable(), which reports it.
    const auto table = co_await reports_->exportParticipantCsv(wanted_, reportTimeZone());
    co_await saveTable(*this, "participants.csv", table);
  }

  ReportRemoteDatasource::Participants wanted_;
  const std::shared_ptr<ReportRemoteDatasource> reports_ = reportRemoteDatasourceProvider();
  std::vector<ParticipantReportRow> people_;
  Latest loads_;
  const El rows_ = El(column(0)).role(ATK_ROLE_LIST), reason_ = paragraph("", "secondary").centered();
  const El loading_ = spinner(24).css("late"), nobody_ = text(texts.report_noParticipants, "secondary");
  El table_, failure_;
};

}  // namespace

// A table that never came and a file that couldn't be written end in the same toast. A
// std::exception from the writing is caught here, so callers needn't handle it.
Task<void> saveTable(Component& asking, std::string fileName, Result<std::string> table) {
  bool failed = !table;
  try {
    if (table) co_await exportTextFile(std::move(fileName), *table);
  } catch (const std::exception&) {
    failed = true;
  }
  if (failed) showAppToast(asking.root(), texts.report_exportFailed);
}

void showParticipantReportDialog(Component& asking, const std::string& meetingId, std::optional<std::int64_t> sessionId,
                                 const std::string& title) {
  auto& layers = Layers::of(asking.root());
  const auto close = layers.closeNext();
  const ReportRemoteDatasource::Participants wanted{.meetingUuid = meetingId, .sessionId = sessionId};
  const auto place = [](Size window, El) -> Rect {
    const int width = std::min(kWidth, window.width - 2 * kEdge);
    // Eight tenths of the window, between 420 and 720, but never more than the window has within
    // its edges. A height of 800 gives 640; a height of 400 gives 320, raised to 420 and then cut
    // to 352.
    const int height = std::min(std::clamp(window.height * 8 / 10, 420, 720), window.height - 2 * kEdge);
    return {(window.width - width) / 2, (window.height - height) / 2, width, height};
  };
  layers.open({.content = make<ParticipantReport>(wanted, title, close),
               .place = place,
               .barrier = "dim",
               .dismiss = close,
               .owner = asking.root()});
}

}  // namespace app
