/*
 * Fetches meeting and participant reports, either as records or as CSV text. A report and its
 * export build their filter with the same queryOf, so that both select alike. The calls for
 * records await the reply and parse it; the exports add a time zone and hand on the client's
 * download.
 */
#include "data/datasources/report_remote_datasource.h"

#include "core/utils/date_time_utils.h"
#include "core/utils/text.h"
#include "data/datasources/replies.h"

namespace app {
namespace {

// Only filters that are set become parameters: with just `to` given and a blank meeting id, the
// query holds a single pair. Paging is left to the caller, since the export must not have it.
HttpRequest::Pairs queryOf(const ReportFilter& filter) {
  HttpRequest::Pairs query;
  for (const auto& [key, day] : {std::pair("from", filter.from), std::pair("to", filter.to)}) {
    if (day) query.emplace_back(key, isoDay(*day));
  }
  const auto meeting = trimmed(filter.meetingId);
  if (!meeting.empty()) query.emplace_back("meetingId", meeting);
  return query;
}

HttpRequest::Pairs queryOf(const ReportRemoteDatasource::Participants& participants) {
  HttpRequest::Pairs query;
  if (participants.sessionId) query.emplace_back("sessionId", std::to_string(*participants.sessionId));
  // Sent even when false, unlike the session, which is left out if there is none.
  query.emplace_back("unique", participants.unique ? "true" : "false");
  return query;
}

}  // namespace

Task<Result<MeetingReportPage>> ReportRemoteDatasource::getMeetingReport(ReportFilter filter) {
  auto query = queryOf(filter);
  query.emplace_back("page", std::to_string(filter.page));
  query.emplace_back("size", std::to_string(filter.size));
  const auto reply = co_await client_->get("/reports/meetings", {.query = query});
  co_return andThen(objectIn(reply), MeetingReportPage::fromJson);
}

Task<Result<std::string>> ReportRemoteDatasource::exportMeetingCsv(ReportFilter filter, std::string timeZone) {
  auto query = queryOf(filter);
  query.emplace_back("tz", timeZone);
  // A plain return, not co_return: this is no coroutine but passes on the client's own task. The
  // text isn't checked by objectIn.
  return client_->download("/reports/meetings/export", {.query = query});
}

Task<Result<std::vector<ParticipantReportRow>>> ReportRemoteDatasource::getParticipantReport(
    Participants participants) {
  const auto reply = co_await client_->get({"/reports/meetings/{}/participants", participants.meetingUuid},
                                           {.query = queryOf(participants)});
  co_return recordsIn<ParticipantReportRow>(reply, "rows");
}

Task<Result<std::string>> ReportRemoteDatasource::exportParticipantCsv(Participants participants,
                                                                       std::string timeZone) {
  auto query = queryOf(participants);
  query.emplace_back("tz", timeZone);
  return client_->download({"/reports/meetings/{}/participants/export", participants.meetingUuid}, {.query = query});
}

}  // namespace app
