// Reports of the meetings that took place. `timeZone` is that of the times in an exported table:
// "Europe/Berlin".
#pragma once

#include "core/network/api_client.h"
#include "data/models/report_models.h"

namespace app {

struct ReportFilter {
  std::optional<std::chrono::year_month_day> from, to;
  std::string meetingId;
  int page = 0, size = 10;

  bool operator==(const ReportFilter&) const = default;
};

class ReportRemoteDatasource : public Lifetime {
 public:
  explicit ReportRemoteDatasource(std::shared_ptr<ApiClient> client = apiClientProvider())
      : client_(std::move(client)) {}

  Task<Result<MeetingReportPage>> getMeetingReport(ReportFilter filter);
  /// All pages, as a CSV table.
  Task<Result<std::string>> exportMeetingCsv(ReportFilter filter, std::string timeZone);

  /// Who was in a meeting, or in one of its sessions.
  struct Participants {
    std::string meetingUuid;
    std::optional<std::int64_t> sessionId;
    bool unique = false;  ///< one row for each person, however often they came
  };
  Task<Result<std::vector<ParticipantReportRow>>> getParticipantReport(Participants participants);
  Task<Result<std::string>> exportParticipantCsv(Participants participants, std::string timeZone);

 private:
  const std::shared_ptr<ApiClient> client_;
};

inline Provider<ReportRemoteDatasource> reportRemoteDatasourceProvider{Keep::always};

}  // namespace app
