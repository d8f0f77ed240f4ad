/*
 * Defines the report records and computes the last row number a page shows.
 */
#include "data/models/report_models.h"

#include "data/records/define_record.h"

namespace app {

DEFINE_RECORD(MeetingReportRow)
DEFINE_RECORD(MeetingReportPage)
DEFINE_RECORD(ParticipantReportRow)

std::int64_t MeetingReportPage::lastShown() const {
  const double last = static_cast<double>(page) * size + rows.size();  // no reply can make it overflow
  // Page 2 of size 10 with 3 rows gives 23, or totalElements if that is smaller.
  return last <= 0               ? 0
         : last >= totalElements ? std::max<std::int64_t>(totalElements, 0)
                                 : static_cast<std::int64_t>(last);
}

}  // namespace app
