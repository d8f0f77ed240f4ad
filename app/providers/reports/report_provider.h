// The report of the user's meetings, page by page.
#pragma once

#include "core/utils/date_time_utils.h"
#include "data/datasources/report_remote_datasource.h"
#include "toolkit/async/latest.h"
#include "toolkit/state/provider.h"

namespace app {

struct MeetingReport {
  ReportFilter filter;                    ///< as the user wants it
  std::optional<MeetingReportPage> page;  ///< the last page that was loaded
  bool loading = false;
  std::string error;  ///< why the last load has failed; the page stays
  bool operator==(const MeetingReport&) const = default;
};

class MeetingReportNotifier : public StateNotifier<MeetingReport> {
 public:
  MeetingReportNotifier() : StateNotifier({}) {}
  void load() { spawn(fetch()); }
  /// Another filter begins with its first page.
  void search(std::string meetingId, const std::optional<DateRange>& days);
  void show(int page, int size);
  /// All pages as a table, with times by this device's clock.
  Task<Result<std::string>> table();

 private:
  Task<void> fetch();
  const std::shared_ptr<ReportRemoteDatasource> reports_ = reportRemoteDatasourceProvider();
  Latest fetches_;
};
inline Provider<MeetingReportNotifier> meetingReportProvider;

/// "Europe/Berlin", for times in exported tables.
std::string reportTimeZone();

}  // namespace app
