/*
 * Shows the meeting report page by page. search() and show() change the filter in the state and
 * then load, and fetch() reads the filter from there, as does the export in table().
 */
#include "providers/reports/report_provider.h"

#include "l10n/texts.h"
#include "l10n/time_zones.h"
#include "services/api_error_text.h"

namespace app {

void MeetingReportNotifier::search(std::string meetingId, const std::optional<DateRange>& days) {
  update([&](auto& now) {
    // A fresh filter: all but the page size returns to its default, so a new search doesn't keep
    // the old page or days.
    now.filter = {.meetingId = std::move(meetingId), .size = now.filter.size};
    if (days) now.filter.from = days->start, now.filter.to = days->end;
  });
  load();
}

void MeetingReportNotifier::show(int page, int size) {
  update([&](auto& now) {
    now.filter.page = page;
    now.filter.size = size;
  });
  load();
}

Task<void> MeetingReportNotifier::fetch() {
  const auto isLatest = fetches_.next();
  update([](auto& now) {
    now.loading = true;
    now.error.clear();
  });
  const auto page = co_await reports_->getMeetingReport(state().filter);
  if (!isLatest()) co_return;  // the user wants something else by now
  update([&](auto& now) {
    now.loading = false;
    if (page) now.page = *page;
    // The page from before stays in place beside the error.
    if (!page) now.error = apiErrorText(page.error(), texts.report_loadFailed);
  });
}

Task<Result<std::string>> MeetingReportNotifier::table() {
  return reports_->exportMeetingCsv(state().filter, reportTimeZone());
}

std::string reportTimeZone() {
  const std::string name = TimeZone::ofDevice().name;
  // The export needs a zone even if the device's has no name.
  return name.empty() ? "UTC" : name;
}

}  // namespace app
