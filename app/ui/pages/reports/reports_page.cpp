/*
 * Shows past meetings in a table with a search by id, a range of dates, pages and an export. The
 * filters and the pager don't touch the table: they ask the report's notifier, whose state comes
 * back through refresh(), which fills the rows and decides what is visible. The table, the
 * spinner, the empty notice and the failure all sit in one column from the start, and refresh()
 * switches between them.
 */
#include "ui/pages/reports/reports_page.h"

#include "core/utils/digits.h"
#include "core/utils/text.h"
#include "toolkit/widgets/flow.h"
#include "toolkit/widgets/long_text.h"
#include "ui/widgets/common/left_to_right.h"
#include "ui/widgets/common/search_field.h"
#include "ui/widgets/common/table.h"
#include "ui/widgets/reports/participant_report.h"

using namespace ui;

namespace app {

namespace {

// The nine widths, the nine titles and the nine cells of a line in refresh() belong together by
// position, so a new column has to be added in all three places.
WideTable table() {
  return {.columns = {{.width = 40}, {176}, {142}, {114}, {120}, {120}, {90}, {104}, {92}},
          .titles = {texts.report_colSl, texts.report_colTopic, texts.report_colId, texts.report_colHost,
                     texts.report_colStartTime, texts.report_colEndTime, texts.report_colParticipants,
                     texts.report_colDurationMinutes, texts.report_colTotalParticipantMinutes},
          .from = 1000};
}

}  // namespace

// Members are set up in the order of their declaration, not of this list: rows_ must be declared
// before table_ and reason_ before failure_, as the later ones contain them.
ReportsPage::ReportsPage()
    : id_(searchField("field-report-id", texts.report_searchById)),
      pager_(new Pager([this](int page, int size) { report_->show(page, size); })),
      range_(new DateRangeFilter({.name = texts.report_dateRange, .onChosen = [this](const auto&) { search(); }})),
      rows_(El(column(0)).role(ATK_ROLE_LIST).label(texts.report_title)),
      table_(column(0, {app::table().head(), rows_})),
      loading_(column(0, {spinner(24).align(kCenter)}).css("meeting-rooms-notice late")),
      empty_(text(texts.report_empty, "secondary meeting-rooms-notice").align(kCenter)),
      reason_(paragraph("", "secondary").centered()),
      failure_(column(8, {reason_,
                          button(texts.commonRetry, "quiet", [this] { report_->load(); }).id("retry").align(kCenter)})
                   .css("meeting-rooms-notice")) {
  const El content =
      column(16, {text(texts.report_title, "headline"), filters(), table_, loading_, empty_, failure_, pager_->root()});
  setRoot(column(0, {scroll(content.css("reports")).expand(true, true)}).css("meeting-rooms-page"));
  readLeftToRight(id_->entry());
  id_->onSubmit([this] { search(); });
  watch(root(), report_, [this](const auto&) { refresh(); });
  // GTK sends "map" each time the widget comes on screen, so the report is loaded again when the
  // user returns to the page.
  on(root(), "map", [this] { report_->load(); });
}

El ReportsPage::filters() {
  // The local name hides the method, hence the `this->` in the callback.
  const El search = button(texts.report_search, "filled filter-search", [this] { this->search(); });
  const El save = button(texts.report_export, "outlined pane-button", [this] { return exportAll(); });
  return flow(8, {id_->root().css("compact").size(240, -1), range_->root().id("report-range"), search.id("search"),
                  save.id("export")});
}

// The button, the field and a newly chosen range all end here, so both filters are sent together,
// even an id that was typed but not submitted.
void ReportsPage::search() { report_->search(plainDigits(trimmed(id_->value())), range_->range()); }

Task<void> ReportsPage::exportAll() {
  const auto table = co_await report_->table();
  co_await saveTable(*this, "meetings.csv", table);
}

void ReportsPage::refresh() {
  const MeetingReport& now = report_->state();
  // Before the first answer there is no page. An empty one stands in for it and counts as having
  // no rows.
  const MeetingReportPage page = now.page.value_or(MeetingReportPage());
  showItems(rows_, page.rows, &MeetingReportRow::serial, [this](const MeetingReportRow& meeting) {
    // A missing topic or host shows as a dash. The host's tooltip is the e-mail address, or the
    // name again if there is none.
    const std::string topic = meeting.topic.value_or("—"), host = meeting.hostName.value_or("—");
    const El line = table().line(
        {text(std::to_string(meeting.serial)), inLines(2, paragraph(topic, "strong")).tooltip(topic),
         paragraph(leftToRight(meeting.meetingUuid), "report-id"), text(host).tooltip(meeting.hostEmail.value_or(host)),
         timeCell(meeting.startTime), timeCell(meeting.endTime), text(std::to_string(meeting.participants)),
         text(std::to_string(meeting.durationMinutes)), text(std::to_string(meeting.totalParticipantMinutes))});
    return pressable(line, topic, "session-row report-row",
                     [this, meeting, topic] {
                       showParticipantReportDialog(*this, meeting.meetingUuid, meeting.sessionId, topic);
                     })
        .id("report-row");
  });
  const bool none = page.rows.empty();
  table_.visible(!none);
  pager_->root().visible(!none);
  // While loading, the pager shows what was asked for and not what is on screen: on the way from
  // page 2 to 3 it already says 3.
  pager_->show({.page = int(now.loading ? now.filter.page : page.page),
                .size = int(now.loading ? now.filter.size : page.size),
                .total = page.totalElements,
                .loading = now.loading});
  // The spinner is only for a table without rows. Rows that are already there stay visible during
  // a new load.
  loading_.visible(none && now.loading);
  // An error rules this notice out, so a failed load doesn't look like a report without meetings.
  empty_.visible(none && !now.loading && now.error.empty());
  reason_.text(now.error);
  failure_.visible(!now.error.empty());
}

}  // namespace app
